-- What is to be done later. Kind and key name a job, so that it can be moved and cancelled.
create table jobs (
  kind          text not null,
  key           text not null,
  run_at        timestamptz not null, -- by the clock of the rules, which tests set
  payload       jsonb,
  attempts      int not null default 0,
  -- The process that works on it has it until then, by the database's clock.
  lease         uuid,
  leased_until  timestamptz not null default '-infinity',
  primary key (kind, key)
);
create index on jobs (run_at);
