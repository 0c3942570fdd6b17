-- When a user was last told that another follows them or asks to. Whoever does it again and again is told of once a day.
create table social.told (
  follower_id  uuid not null references identity.users on delete cascade,
  followed_id  uuid not null references identity.users on delete cascade,
  accepted     boolean not null,
  told_at      timestamptz not null default now(),
  primary key (follower_id, followed_id, accepted)
);
create index on social.told (followed_id);
