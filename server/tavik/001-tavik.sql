create schema tavik;

-- How often a student's questions went to the language model, which costs the operator money.
create table tavik.model_calls (
  user_id  uuid not null references identity.users on delete cascade,
  day      date not null,
  calls    int not null default 0,
  primary key (user_id, day)
);
