create schema planning;

create table planning.todos (
  id            uuid primary key default gen_random_uuid(),
  user_id       uuid not null references identity.users on delete cascade,
  title         text not null,
  description   text,
  due_date      date,
  priority      text not null,
  is_completed  boolean not null default false,
  created_at    timestamptz not null default clock_timestamp()
);
create index on planning.todos (user_id, created_at desc);
