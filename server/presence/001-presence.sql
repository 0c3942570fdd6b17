create schema presence;

-- Who is connected to which server process. A process that no longer beats has died.
create unlogged table presence.servers (
  id       uuid primary key,
  people   uuid[] not null,
  beat_at  timestamptz not null
);
