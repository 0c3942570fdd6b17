create schema study;

-- What a student logged: each within one Tehran day, and never two at the same time.
create table study.activities (
  id                uuid primary key default gen_random_uuid(),
  user_id           uuid not null references identity.users on delete cascade,
  subject_name      text,
  activity_type     text not null,
  notes             text,
  total_tests       int,
  correct_tests     int,
  duration_minutes  int not null,
  date              date not null,
  started_at        timestamptz not null,
  ended_at          timestamptz not null check (ended_at > started_at),
  source            smallint not null
);
create index on study.activities (user_id, date, started_at);

-- Sessions that the server times. Several may be open, as a crash leaves one behind.
create table study.sessions (
  id                uuid primary key default gen_random_uuid(),
  user_id           uuid not null references identity.users on delete cascade,
  subject_name      text,
  notes             text,
  started_at        timestamptz not null,
  duration_seconds  int, -- null while it is open
  xp_earned         int not null default 0,
  -- The time counts from the start on, as nobody knows when the pauses were.
  studied_until     timestamptz
);
create index on study.sessions (user_id, started_at desc);
create index on study.sessions (user_id, studied_until);
create index on study.sessions (user_id, started_at desc) where duration_seconds is null;

-- What counts, of each activity and session on each day. Every figure of study comes from here.
create table study.ledger (
  user_id       uuid not null references identity.users on delete cascade,
  day           date not null,
  entry_id      uuid not null,
  timed         boolean not null,
  subject_name  text,
  started_at    timestamptz not null,
  ended_at      timestamptz not null,
  seconds       int not null,
  primary key (user_id, day, entry_id)
);

-- The ledger's sums, by day.
create table study.days (
  user_id         uuid not null references identity.users on delete cascade,
  day             date not null,
  timed_seconds   int not null default 0,
  manual_seconds  int not null default 0,
  bonus_xp        int not null default 0, -- for other things than study
  minutes         int not null generated always as ((timed_seconds + manual_seconds) / 60) stored,
  xp              int not null generated always as (timed_seconds / 60 + bonus_xp) stored,
  primary key (user_id, day)
);
create index on study.days (day);

-- The sums of the days. Whoever changes a student's study locks this row first.
create table study.totals (
  user_id   uuid primary key references identity.users on delete cascade,
  xp        int not null default 0,
  minutes   int not null default 0,
  streak    int not null default 0, -- study days in a row, up to last_day
  last_day  date
);
create index on study.totals (xp desc);

create table study.bonuses (
  user_id  uuid not null references identity.users on delete cascade,
  reason   text not null,
  xp       int not null,
  primary key (user_id, reason)
);

-- Who studies now in a session that the server times. One that is older was left open by a crash.
create view study.studying as
  select distinct user_id from study.sessions
  where duration_seconds is null and started_at > now() - interval '12 hours';
