-- Whom a user was told about in the last day, so that nobody can make it ring again and again.
create table notifications.told (
  user_id  uuid not null references identity.users on delete cascade,
  from_id  uuid not null references identity.users on delete cascade,
  type     text not null,
  told_at  timestamptz not null default now(),
  primary key (user_id, from_id, type)
);
create index on notifications.told (from_id);
