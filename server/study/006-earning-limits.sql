-- Timed study that earns no XP, since nobody studies for so long in a day or without a rest.
alter table study.ledger add column unearned int not null default 0;

alter table study.days
  add column unearned_seconds  int not null default 0,
  -- The timed study since the last rest, at the end of the day, and until when it went.
  add column run_seconds       int not null default 0,
  add column run_until         timestamptz,
  drop column xp,
  add column xp int not null generated always as ((timed_seconds - unearned_seconds) / 60 + bonus_xp) stored;
