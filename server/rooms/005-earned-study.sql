-- Timed study that earns no XP, as nobody studies for so long, doesn't bring its room up the board either.
alter table rooms.study add column unearned int not null default 0;
drop index rooms.study_user_id_idx;
create index on rooms.study (user_id) where seconds - unearned <> summed;

create or replace function rooms.add_study() returns trigger language plpgsql as $$
begin
  insert into rooms.study as kept (room_id, user_id, day, seconds, unearned)
  select room_id, user_id, day, sum(seconds), sum(unearned) from added join rooms.sessions on session_id = entry_id
  group by room_id, user_id, day
  on conflict (room_id, user_id, day) do update
  set seconds = kept.seconds + excluded.seconds, unearned = kept.unearned + excluded.unearned;
  return null;
end $$;

create or replace function rooms.remove_study() returns trigger language plpgsql as $$
begin
  update rooms.study as kept set seconds = kept.seconds - gone.seconds, unearned = kept.unearned - gone.unearned
  from (
    select room_id, user_id, day, sum(seconds) as seconds, sum(unearned) as unearned
    from removed join rooms.sessions on session_id = entry_id group by room_id, user_id, day
  ) gone
  where (kept.room_id, kept.user_id, kept.day) = (gone.room_id, gone.user_id, gone.day);
  return null;
end $$;

create or replace function rooms.sum_study() returns trigger language plpgsql as $$
begin
  with changed as (
    select room_id, day, seconds - unearned - summed as change from rooms.study
    where user_id = new.user_id and seconds - unearned <> summed
  ), marked as (
    update rooms.study set summed = seconds - unearned
    where user_id = new.user_id and seconds - unearned <> summed
  )
  insert into rooms.periods as kept (room_id, kind, start, seconds)
  select room_id, kind, start, sum(change)
  from changed join rooms.rooms on rooms.id = room_id, lateral (
    select kind, max(start) as start from study.periods where user_id = new.user_id and start <= day group by kind
    union all select 'all', date '2000-01-01'
  ) places
  where closed_at is null or is_daily
  group by room_id, kind, start
  order by room_id, kind, start
  on conflict (room_id, kind, start) do update set seconds = kept.seconds + excluded.seconds;
  return null;
end $$;

-- The trigger takes it from the sums of the periods.
update rooms.study as kept set seconds = kept.seconds, unearned = counted.unearned
from (
  select room_id, user_id, day, sum(ledger.unearned) as unearned
  from study.ledger join rooms.sessions on session_id = entry_id
  where ledger.unearned > 0 group by room_id, user_id, day
) counted
where (kept.room_id, kept.user_id, kept.day) = (counted.room_id, counted.user_id, counted.day);
set constraints rooms.sum_study immediate;
set constraints rooms.sum_study deferred;
