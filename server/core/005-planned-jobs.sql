-- When a job planned its next run, by the same clock. If that lies ahead, the clock was wrong then.
alter table jobs add column planned_at timestamptz;
create index on jobs (planned_at) where planned_at is not null;

-- Repeating jobs, whose key is empty, run once a day or more often.
update jobs set run_at = now() where key = '' and run_at > now() + interval '25 hours';
