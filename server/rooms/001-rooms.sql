create schema rooms;

create table rooms.rooms (
  id              uuid primary key default gen_random_uuid(),
  is_daily        boolean not null default false, -- the one that the service itself opens; it has no owner
  title           text not null,
  description     text,
  icon            text,
  accent_color    text,
  capacity        int not null,
  is_public       boolean not null,
  voice_enabled   boolean not null default false,
  ptt_enabled     boolean not null default false,
  invite_code     text unique,
  created_at      timestamptz not null,
  last_active_at  timestamptz not null,
  closed_at       timestamptz, -- the daily room opens again

  -- What it is found by.
  tags            text[] not null,
  words           tsvector not null,
  sort_title      text collate "fa-x-icu" not null,

  -- Kept by a trigger.
  member_count    int not null default 0,
  online_count    int not null default 0
);
create unique index on rooms.rooms (is_daily) where is_daily;
create index on rooms.rooms (online_count desc, member_count desc, id desc) where closed_at is null;
create index on rooms.rooms (member_count desc, id desc) where closed_at is null;
create index on rooms.rooms (last_active_at desc, id desc) where closed_at is null;
create index on rooms.rooms (created_at desc, id desc) where closed_at is null;
create index on rooms.rooms (sort_title, id) where closed_at is null;
create index on rooms.rooms using gin (words) where closed_at is null;
create index on rooms.rooms using gin (tags) where closed_at is null;

create table rooms.memberships (
  room_id       uuid not null references rooms.rooms on delete cascade,
  user_id       uuid not null references identity.users on delete cascade,
  role          smallint not null, -- 0 owner, 1 moderator, 2 member
  joined_at     timestamptz not null,
  last_seen_at  timestamptz not null,
  is_online     boolean not null default false,
  -- Why it is over; null while it lasts.
  ended         text check (ended in ('left', 'not-member')),
  primary key (room_id, user_id)
);
create index on rooms.memberships (room_id, role, joined_at, user_id) where ended is null;
create index on rooms.memberships (user_id) where ended is null;
create index on rooms.memberships (room_id, role, joined_at, user_id) where is_online;

create view rooms.members as select * from rooms.memberships where ended is null;

-- Whoever changes a membership has locked its room before.
create function rooms.count_member() returns trigger language plpgsql as $$
declare
  member rooms.memberships := case tg_op when 'INSERT' then new else old end;
  change int := case tg_op when 'INSERT' then 1 else -1 end;
begin
  if member.ended is null then
    update rooms.rooms
    set member_count = member_count + change, online_count = online_count + change * member.is_online::int
    where id = member.room_id;
  end if;
  return null;
end $$;
create trigger count_member after insert or delete on rooms.memberships
  for each row execute function rooms.count_member();

-- All at once, as the daily room sends away thousands.
create function rooms.recount_members() returns trigger language plpgsql as $$
begin
  update rooms.rooms set member_count = member_count + members, online_count = online_count + online
  from (
    select room_id, sum(change) as members, sum(change * is_online::int) as online
    from (
      select room_id, is_online, 1 as change from after where ended is null
      union all
      select room_id, is_online, -1 from before where ended is null
    ) changes
    group by room_id
  ) sums
  where id = room_id and (members <> 0 or online <> 0);
  return null;
end $$;
create trigger recount_members after update on rooms.memberships
  referencing old table as before new table as after
  for each statement execute function rooms.recount_members();

create table rooms.bans (
  room_id    uuid not null references rooms.rooms on delete cascade,
  user_id    uuid not null references identity.users on delete cascade,
  ends_at    timestamptz, -- null for good
  banned_by  uuid references identity.users on delete set null,
  made_at    timestamptz not null,
  primary key (room_id, user_id)
);

-- Who has which room open, in all server processes: members, and visitors of public rooms. What a process leaves
-- behind when it dies falls silent.
create unlogged table rooms.connections (
  id         uuid not null,
  room_id    uuid not null,
  user_id    uuid not null,
  joined_at  timestamptz not null,
  seen_at    timestamptz not null,
  primary key (id, room_id)
);
create index on rooms.connections (room_id, user_id);
create index on rooms.connections (user_id);
create index on rooms.connections (seen_at);

-- Who sends a message locks the row of its room first.
create table rooms.chats (
  room_id        uuid primary key references rooms.rooms on delete cascade,
  last_sequence  bigint not null default 0
);

create table rooms.messages (
  room_id         uuid not null references rooms.rooms on delete cascade,
  sequence        bigint not null,
  message_id      uuid not null default gen_random_uuid(),
  sender_id       uuid not null references identity.users on delete cascade,
  preset_id       text not null,
  preset_version  int not null,
  text            text not null,
  created_at      timestamptz not null,
  primary key (room_id, sequence)
);
create index on rooms.messages (room_id, sender_id, created_at desc);

create table rooms.invitations (
  id          uuid primary key default gen_random_uuid(),
  room_id     uuid not null references rooms.rooms on delete cascade,
  inviter_id  uuid not null references identity.users on delete cascade,
  invitee_id  uuid not null references identity.users on delete cascade,
  created_at  timestamptz not null,
  unique (room_id, invitee_id)
);
create index on rooms.invitations (invitee_id, created_at desc);

-- For the support staff.
create table rooms.reports (
  id                uuid primary key default gen_random_uuid(),
  room_id           uuid not null references rooms.rooms on delete cascade,
  reporter_id       uuid not null references identity.users on delete cascade,
  reported_user_id  uuid not null references identity.users on delete cascade,
  category          text not null,
  description       text,
  created_at        timestamptz not null
);
create index on rooms.reports (created_at);

-- In which room a session of study takes place.
create table rooms.sessions (
  session_id  uuid primary key references study.sessions on delete cascade,
  room_id     uuid not null references rooms.rooms on delete cascade
);

-- A session in a room names no subject. It begins when the student has the room open.
create function rooms.place_session() returns trigger language plpgsql as $$
begin
  insert into rooms.sessions
  select new.id, room_id from rooms.connections join rooms.members using (room_id, user_id)
  where user_id = new.user_id order by connections.joined_at desc limit 1;
  return null;
end $$;
create trigger place_session after insert on study.sessions
  for each row when (new.subject_name is null) execute function rooms.place_session();

-- What was studied in each room, by day: the part of study.ledger that belongs to these sessions.
create table rooms.study (
  room_id  uuid not null references rooms.rooms on delete cascade,
  user_id  uuid not null references identity.users on delete cascade,
  day      date not null,
  seconds  int not null,
  primary key (room_id, user_id, day)
);
create index on rooms.study (day, room_id) include (seconds);

create function rooms.add_study() returns trigger language plpgsql as $$
begin
  insert into rooms.study as kept
  select room_id, user_id, day, sum(seconds) from added join rooms.sessions on session_id = entry_id
  group by room_id, user_id, day
  on conflict (room_id, user_id, day) do update set seconds = kept.seconds + excluded.seconds;
  return null;
end $$;
create trigger add_room_study after insert on study.ledger referencing new table as added
  for each statement execute function rooms.add_study();

create function rooms.remove_study() returns trigger language plpgsql as $$
begin
  update rooms.study as kept set seconds = kept.seconds - gone.seconds
  from (
    select room_id, user_id, day, sum(seconds) as seconds
    from removed join rooms.sessions on session_id = entry_id group by room_id, user_id, day
  ) gone
  where (kept.room_id, kept.user_id, kept.day) = (gone.room_id, gone.user_id, gone.day);
  return null;
end $$;
create trigger remove_room_study after delete on study.ledger referencing old table as removed
  for each statement execute function rooms.remove_study();
