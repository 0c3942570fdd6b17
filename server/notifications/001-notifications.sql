create schema notifications;

create table notifications.notifications (
  id          uuid primary key default gen_random_uuid(),
  user_id     uuid not null references identity.users on delete cascade,
  type        text not null,
  title       text not null,
  body        text not null default '',
  action_url  text,
  is_read     boolean not null default false,
  created_at  timestamptz not null default clock_timestamp()
);
create index on notifications.notifications (user_id, created_at desc, id);
create index on notifications.notifications (user_id) where not is_read;

-- Who has no row here wants to hear of everything.
create table notifications.preferences (
  user_id            uuid primary key references identity.users on delete cascade,
  calendar_reminder  boolean not null,
  study_reminder     boolean not null,
  followers          boolean not null,
  leaderboard        boolean not null,
  daily_room         boolean not null
);

-- The evenings on which students were reminded of their study.
create table notifications.reminders (
  day  date primary key
);
