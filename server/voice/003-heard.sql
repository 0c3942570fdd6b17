-- Whether the device has been heard since it took its place: until then it may still be connecting.
alter table voice.participants add is_heard boolean not null default true;

-- For the latest call of a room, which may go on.
create index on voice.sessions (room_id, ended_at);
drop index voice.sessions_room_id_started_at_idx;
