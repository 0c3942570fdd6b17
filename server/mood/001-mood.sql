create schema mood;

-- How somebody felt on a Tehran day, as told last.
create table mood.entries (
  user_id       uuid not null references identity.users on delete cascade,
  day           date not null,
  mood_level    smallint not null,
  energy_level  smallint not null,
  notes         text,
  primary key (user_id, day)
);
