-- Whoever starts a session says in which room it takes place.
drop trigger place_session on study.sessions;
drop function rooms.place_session();
