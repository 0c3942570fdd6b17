create schema knowledge;

create table knowledge.notes (
  id            uuid primary key default gen_random_uuid(),
  number        bigint generated always as identity, -- the order of writing
  user_id       uuid not null references identity.users on delete cascade,
  title         text not null,
  content       text not null,
  tags          text,
  subject_id    text,
  subject_name  text,
  search_text   text not null, -- title, tags and content as searchableText folds them
  created_at    timestamptz not null,
  updated_at    timestamptz not null
);
alter table knowledge.notes alter column search_text set storage external; -- uncompressed, since a search reads them all
create index on knowledge.notes (user_id, number desc);

create table knowledge.decks (
  id            uuid primary key default gen_random_uuid(),
  number        bigint generated always as identity,
  user_id       uuid not null references identity.users on delete cascade,
  name          text not null,
  description   text,
  subject_name  text,
  card_count    int not null default 0,
  created_at    timestamptz not null
);
create index on knowledge.decks (user_id, number desc);

-- What is remembered of a card, as FSRS reckons it, stands beside its two sides.
create table knowledge.cards (
  id              uuid primary key default gen_random_uuid(),
  number          bigint generated always as identity,
  deck_id         uuid not null references knowledge.decks on delete cascade,
  front           text not null,
  back            text not null,
  created_at      timestamptz not null,
  due             timestamptz not null,
  last_review     timestamptz,
  state           smallint not null default 0, -- 0 new, 1 learning, 2 known, 3 learning again
  stability       double precision not null default 0,
  difficulty      double precision not null default 0,
  scheduled_days  int not null default 0,
  learning_steps  int not null default 0,
  reps            int not null default 0,
  lapses          int not null default 0
);
create index on knowledge.cards (deck_id, due, number);

-- Every answer that was ever given in a review.
create table knowledge.answers (
  card_id      uuid not null references knowledge.cards on delete cascade,
  number       bigint generated always as identity,
  user_id      uuid not null references identity.users on delete cascade,
  correct      boolean not null,
  answered_at  timestamptz not null,
  primary key (card_id, number)
);
create index on knowledge.answers (user_id, answered_at desc);

create table knowledge.mistakes (
  id          uuid primary key default gen_random_uuid(),
  number      bigint generated always as identity,
  user_id     uuid not null references identity.users on delete cascade,
  subject     text not null,
  topic       text not null,
  note        text,
  created_at  timestamptz not null
);
create index on knowledge.mistakes (user_id, number desc);
