-- What visitors are told of the app, as last counted.
create table app.landing_stats (
  only_row       boolean primary key default true check (only_row),
  learners       bigint not null default 0,
  study_minutes  bigint not null default 0,
  achievements   bigint not null default 0
);
insert into app.landing_stats default values;
