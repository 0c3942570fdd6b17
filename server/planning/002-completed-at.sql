-- When a todo was done, for reports. Nobody knows it of those that were done before.
alter table planning.todos add completed_at timestamptz;
create index on planning.todos (user_id, completed_at);
