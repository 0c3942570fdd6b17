create table tavik.exams (
  id              uuid primary key default gen_random_uuid(),
  number          bigint generated always as identity, -- the order of writing
  user_id         uuid not null references identity.users on delete cascade,
  title           text not null,
  questions       jsonb not null, -- with the right answers
  question_count  int not null,
  created_at      timestamptz not null,
  attempt_count   int not null default 0,
  best_score      int
);
create index on tavik.exams (user_id, number desc);

create table tavik.attempts (
  exam_id           uuid not null references tavik.exams on delete cascade,
  number            int not null, -- from 1 on
  choices           int[] not null, -- in the order of the questions
  score             int not null,
  duration_seconds  int not null,
  created_at        timestamptz not null,
  primary key (exam_id, number)
);
