create schema voice;

-- The calls of the rooms: one at a time in each.
create table voice.sessions (
  id                    uuid primary key default gen_random_uuid(),
  room_id               uuid not null references rooms.rooms on delete cascade,
  started_at            timestamptz not null,
  ended_at              timestamptz,
  is_ended_by_host      boolean not null default false,
  key_generation        int not null default 0, -- of the copies below
  announced_generation  int not null default 0, -- the next one, when it has yet to be made
  distributor_id        uuid -- the participant who makes the keys
);
create unique index on voice.sessions (room_id) where ended_at is null;
create index on voice.sessions (room_id, started_at);

-- Who was in a call, and when.
create table voice.participants (
  id              uuid primary key default gen_random_uuid(),
  session_id      uuid not null references voice.sessions on delete cascade,
  user_id         uuid not null references identity.users on delete cascade,
  identity        uuid not null, -- of the device that the user is on
  role            text not null check (role in ('moderator', 'speaker')),
  status          text not null default 'joined' check (status in ('joined', 'left', 'removed')),
  is_muted        boolean not null default true,
  is_force_muted  boolean not null default false,
  joined_at       timestamptz not null,
  seen_at         timestamptz not null,
  left_at         timestamptz,
  unique (session_id, user_id)
);
create index on voice.participants (user_id, joined_at);

-- From the calls of one room; its members stay members.
create table voice.bans (
  room_id    uuid not null references rooms.rooms on delete cascade,
  user_id    uuid not null references identity.users on delete cascade,
  ends_at    timestamptz, -- null for good
  banned_by  uuid references identity.users on delete set null,
  made_at    timestamptz not null,
  primary key (room_id, user_id)
);

-- Public keys. Accounts that share a browser share its device id.
create table voice.device_keys (
  user_id        uuid not null references identity.users on delete cascade,
  device_id      uuid not null,
  algorithm      text not null,
  public_key     text not null,
  registered_at  timestamptz not null,
  primary key (user_id, device_id)
);

-- The newest key of a call, sealed for each device. Nobody else can open the copies.
create table voice.key_copies (
  session_id            uuid not null references voice.sessions on delete cascade,
  user_id               uuid not null,
  device_id             uuid not null,
  generation            int not null,
  ephemeral_public_key  text not null,
  nonce                 text not null,
  wrapped_key           text not null,
  primary key (session_id, user_id, device_id)
);

-- Where the embedded media server listens that all processes share.
create table voice.embedded_media (
  is_only  boolean primary key default true check (is_only),
  port     int not null
);
