create schema content;

-- Announcements, written by the operator; docs/running.md shows the statement.
create table content.magnets (
  id             uuid primary key default gen_random_uuid(),
  title          text not null,
  kind           text not null default 'text' check (kind in ('image', 'text')),
  media_url      text,
  thumbnail_url  text,
  body_text      text,
  gradient_key   text,
  button_url     text,
  button_label   text,
  is_featured    boolean not null default false,
  -- The smallest stands first.
  position       integer not null default 0,
  shown_from     timestamptz not null default now(),
  shown_until    timestamptz
);

create table content.seen_magnets (
  user_id    uuid not null references identity.users on delete cascade,
  magnet_id  uuid not null references content.magnets on delete cascade,
  primary key (user_id, magnet_id)
);
