-- The stretch that a timer sent, by which it is known again when its answer was lost. Where other study had a part of
-- it, only the rest is stored, in as many activities as it takes.
alter table study.activities
  add column sent_from   timestamptz,
  add column sent_until  timestamptz,
  add column runs        jsonb; -- when the timer ran, if it was paused: other study may take place in between
update study.activities set sent_from = started_at, sent_until = ended_at where source = 1;
