-- The sums of rooms.study by Tehran week, by Jalali month and of all time. A room that has closed for good has none.
create table rooms.periods (
  room_id  uuid not null references rooms.rooms on delete cascade,
  kind     text not null check (kind in ('week', 'month', 'all')),
  start    date not null,
  seconds  bigint not null,
  primary key (room_id, kind, start)
);
create index on rooms.periods (kind, start, seconds desc, room_id) where seconds >= 60;
drop index rooms.study_day_room_id_seconds_idx;

-- How many of the seconds these sums hold.
alter table rooms.study add column summed int not null default 0;

with starts as (
  select distinct kind, start from study.periods union select 'all', date '2000-01-01'
), places as (
  select day, kind, max(start) as start
  from (select distinct day from rooms.study) days join starts on start <= day group by day, kind
)
insert into rooms.periods (room_id, kind, start, seconds)
select room_id, kind, start, sum(seconds)
from rooms.study join places using (day) join rooms.rooms on rooms.id = room_id
where closed_at is null or is_daily
group by room_id, kind, start;
update rooms.study set summed = seconds;
create index on rooms.study (user_id) where seconds <> summed;

-- At the end of the transaction, all rooms at once and always in the same order: many students share a room, and would
-- else wait for each other. The student's own sums know in which week and month a day lies.
create function rooms.sum_study() returns trigger language plpgsql as $$
begin
  with changed as (
    select room_id, day, seconds - summed as change from rooms.study
    where user_id = new.user_id and seconds <> summed
  ), marked as (
    update rooms.study set summed = seconds where user_id = new.user_id and seconds <> summed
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
create constraint trigger sum_study after insert or update of seconds on rooms.study
  deferrable initially deferred for each row execute function rooms.sum_study();

-- With its student. The room's own sums know the periods.
create function rooms.forget_study() returns trigger language plpgsql as $$
begin
  update rooms.periods as kept set seconds = kept.seconds - gone.seconds
  from (
    select room_id, kind, start, sum(summed) as seconds
    from removed, lateral (
      select kind, max(start) as start from rooms.periods
      where periods.room_id = removed.room_id and start <= day group by kind
    ) places
    group by room_id, kind, start
  ) gone
  where (kept.room_id, kept.kind, kept.start) = (gone.room_id, gone.kind, gone.start);
  return null;
end $$;
create trigger forget_study after delete on rooms.study referencing old table as removed
  for each statement execute function rooms.forget_study();

create function rooms.forget_periods() returns trigger language plpgsql as $$
begin
  perform from rooms.periods where room_id = new.id order by kind, start for update; -- the order of sum_study
  delete from rooms.periods where room_id = new.id;
  return null;
end $$;
create trigger forget_periods after update of closed_at on rooms.rooms
  for each row when (new.closed_at is not null and not new.is_daily) execute function rooms.forget_periods();
