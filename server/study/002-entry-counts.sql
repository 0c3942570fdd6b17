-- How many entries make up a day, so that nobody counts the ledger.
alter table study.days
  add column timed_entries int not null default 0,
  add column manual_entries int not null default 0;

update study.days set (timed_entries, manual_entries) = (
  select count(*) filter (where timed), count(*) filter (where not timed)
  from study.ledger where user_id = days.user_id and day = days.day
);
