-- An entry by hand can have the id of a session, as devices choose both, and is no study in its room.
create or replace function rooms.add_study() returns trigger language plpgsql as $$
begin
  insert into rooms.study as kept (room_id, user_id, day, seconds, unearned)
  select room_id, user_id, day, sum(seconds), sum(unearned)
  from added join rooms.sessions on session_id = entry_id where timed
  group by room_id, user_id, day
  on conflict (room_id, user_id, day) do update
  set seconds = kept.seconds + excluded.seconds, unearned = kept.unearned + excluded.unearned;
  return null;
end $$;

create or replace function rooms.remove_study() returns trigger language plpgsql as $$
begin
  update rooms.study as kept set seconds = kept.seconds - gone.seconds, unearned = kept.unearned - gone.unearned
  from (
    select room_id, user_id, day, sum(seconds) as seconds, sum(unearned) as unearned
    from removed join rooms.sessions on session_id = entry_id where timed group by room_id, user_id, day
  ) gone
  where (kept.room_id, kept.user_id, kept.day) = (gone.room_id, gone.user_id, gone.day);
  return null;
end $$;
