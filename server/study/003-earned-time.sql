-- What a timer measured of an activity, as it arrived. Edits can only take from it. Null where none did, or where it
-- arrived so late that nobody can tell.
alter table study.activities
  add column timed_from     timestamptz,
  add column timed_until    timestamptz,
  add column timed_minutes  int;
update study.activities
set timed_from = started_at, timed_until = ended_at, timed_minutes = duration_minutes where source = 1;

-- An edited activity may have a timed part and one by hand.
alter table study.ledger drop constraint ledger_pkey, add primary key (user_id, day, entry_id, timed);
