create schema calendar;

create table calendar.events (
  id                uuid primary key default gen_random_uuid(),
  user_id           uuid not null references identity.users on delete cascade,
  title             text not null,
  subject_name      text,
  start_at          timestamptz not null,
  end_at            timestamptz not null check (end_at > start_at),
  is_all_day        boolean not null,
  activity_type     text,
  notes             text,
  reminder_minutes  int not null, -- 0 for none
  color             text not null
);
create index on calendar.events (user_id, start_at);
