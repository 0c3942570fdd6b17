create schema arena;

-- Two students compete for XP for some days, from the moment the invited one agrees.
create table arena.battles (
  id             uuid primary key default gen_random_uuid(),
  challenger_id  uuid not null references identity.users on delete cascade,
  challenged_id  uuid not null references identity.users on delete cascade check (challenged_id <> challenger_id),
  duration_days  int not null,
  status         text not null default 'pending' check (status in ('pending', 'active', 'completed', 'declined')),
  created_at     timestamptz not null,
  started_at     timestamptz,
  end_at         timestamptz,
  winner_id      uuid -- null for a draw
);
create index on arena.battles (challenger_id, status, created_at desc);
create index on arena.battles (challenged_id, status, created_at desc);
-- One at a time between the same two.
create unique index on arena.battles (least(challenger_id, challenged_id), greatest(challenger_id, challenged_id))
  where status in ('pending', 'active');

-- The first ranks of a week as they were in the evening, to tell who has moved since.
create table arena.evening_ranks (
  user_id  uuid not null references identity.users on delete cascade,
  week     date not null,
  rank     int not null,
  primary key (user_id, week)
);
