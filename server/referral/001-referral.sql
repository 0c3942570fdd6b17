create schema referral;

-- A student's own code, made when it is first asked for.
create table referral.codes (
  user_id  uuid primary key references identity.users on delete cascade,
  code     text not null unique
);

-- Who came through whose code. Everybody can redeem one.
create table referral.invites (
  invitee_id    uuid primary key references identity.users on delete cascade,
  inviter_id    uuid not null references identity.users on delete cascade,
  channel       smallint not null,
  redeemed_at   timestamptz not null,
  activated_at  timestamptz, -- by the invitee's first study
  xp            int not null default 0 -- what the inviter got for it
);
create index on referral.invites (inviter_id, redeemed_at desc);
