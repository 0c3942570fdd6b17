-- Access tokens that are refused before they expire: those that a session got up to a moment.
create table revocations (
  session_id    uuid not null,
  issued_until  timestamptz not null
);

-- Every server process hears of it at once.
create function revoke_tokens(session_id uuid, issued_until timestamptz) returns void language sql as $$
  insert into revocations values (session_id, issued_until);
  select pg_notify('revocations', session_id || ' ' || floor(extract(epoch from issued_until) * 1000));
$$;
