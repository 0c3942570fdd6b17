-- Finds the rooms with a rare word at once, where the planner would rather look at all rooms one by one.
create table rooms.word_index (
  word     text collate "C" not null,
  room_id  uuid not null references rooms.rooms on delete cascade,
  primary key (word, room_id)
);
create index on rooms.word_index (room_id);
drop index rooms.rooms_words_idx;

create function rooms.index_words() returns trigger language plpgsql as $$
begin
  delete from rooms.word_index where room_id = new.id;
  insert into rooms.word_index select unnest(tsvector_to_array(new.words)), new.id;
  return null;
end $$;
create trigger index_words after insert or update of words on rooms.rooms
  for each row execute function rooms.index_words();

insert into rooms.word_index select unnest(tsvector_to_array(words)), id from rooms.rooms;
