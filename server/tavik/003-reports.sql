-- Saved reports, as they were written.
create table tavik.reports (
  id            uuid primary key default gen_random_uuid(),
  number        bigint generated always as identity, -- the order of saving
  user_id       uuid not null references identity.users on delete cascade,
  days          int not null,
  report        jsonb not null,
  generated_at  timestamptz not null
);
create index on tavik.reports (user_id, number desc);
