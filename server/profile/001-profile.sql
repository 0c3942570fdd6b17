create schema profile;

-- Who has no row here keeps the usual times.
create table profile.study_preferences (
  user_id                 uuid primary key references identity.users on delete cascade,
  pomodoro_focus_minutes  int not null,
  pomodoro_break_minutes  int not null,
  daily_goal_minutes      int not null
);

-- Who follows whom. A private account accepts its followers one by one.
create table profile.follows (
  follower_id  uuid not null references identity.users on delete cascade,
  followed_id  uuid not null references identity.users on delete cascade check (followed_id <> follower_id),
  accepted     boolean not null,
  created_at   timestamptz not null default now(),
  primary key (follower_id, followed_id)
);
create index on profile.follows (followed_id, accepted);

-- Important moments, as their owners write them down.
create table profile.milestones (
  id           uuid primary key default gen_random_uuid(),
  number       bigint generated always as identity, -- orders those of one day
  user_id      uuid not null references identity.users on delete cascade,
  title        text not null,
  description  text,
  occurred_on  date not null,
  category     smallint not null,
  link_url     text,
  is_pinned    boolean not null,
  is_public    boolean not null
);
create index on profile.milestones (user_id, occurred_on desc, number desc);
