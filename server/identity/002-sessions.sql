-- Live connections end with their session, also with one that nobody renewed in time.
drop trigger end_tokens on identity.sessions;
create trigger end_tokens after delete on identity.sessions
  for each row execute function identity.end_tokens();
