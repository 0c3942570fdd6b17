-- What was answered to requests that make something: the same key gets it again, as the first answer may be lost.
create table answered (
  user_id  uuid not null,
  key      uuid not null, -- chosen by the client
  input    uuid not null, -- a digest
  answer   text,          -- JSON, which stands here once the transaction has ended
  made_at  timestamptz not null default now(),
  primary key (user_id, key)
);
create index on answered (made_at);
