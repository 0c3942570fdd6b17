-- Where each user's devices get their messages while the app is closed.
create table notifications.devices (
  id           uuid primary key default gen_random_uuid(),
  user_id      uuid not null references identity.users on delete cascade,
  transport    text not null,
  token        text not null,
  p256dh       text,
  auth         text,
  platform     text not null,
  label        text not null,
  user_agent   text,
  app_version  text not null,
  renewed_at   timestamptz not null default now()
);
create unique index devices_token on notifications.devices (transport, md5(token));
create index devices_user on notifications.devices (user_id, renewed_at desc);
