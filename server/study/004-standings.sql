-- The sums of the days by Tehran week (from Saturday) and by Jalali month. Closed accounts have no rank.
create table study.periods (
  user_id    uuid not null references identity.users on delete cascade,
  kind       text not null check (kind in ('week', 'month')),
  start      date not null,
  xp         int not null,
  minutes    int not null,
  is_ranked  boolean not null,
  primary key (user_id, kind, start)
);
create index on study.periods (kind, start, xp, user_id) where is_ranked and xp > 0;

alter table study.totals add column is_ranked boolean not null default true;
update study.totals set is_ranked = status = 1 from identity.users where id = user_id;
drop index study.totals_xp_idx;
create index on study.totals (xp, user_id) where is_ranked and xp > 0;

-- The totals first, as whoever changes a student's study holds them.
create function study.rank_open_accounts() returns trigger language plpgsql as $$
begin
  update study.totals set is_ranked = new.status = 1 where user_id = new.id;
  update study.periods set is_ranked = new.status = 1 where user_id = new.id;
  return null;
end $$;
create trigger rank_open_accounts after update of status on identity.users
  for each row when (old.status <> new.status) execute function study.rank_open_accounts();

with month_starts as (
  select date '1600-03-20' + 365 * y + 8 * (y / 33) + (y % 33 + 3) / 4 + 30 * m + least(m, 6) as start
  from generate_series(0, 700) y, generate_series(0, 11) m -- from the year 979 on, 33 years hold 8 leap years
), months as (
  select 'month' as kind, start, lead(start) over (order by start) as next from month_starts
), weeks as (
  select distinct 'week' as kind, day - (extract(dow from day)::int + 1) % 7 as start from study.days
), all_periods as (
  select * from months union all select kind, start, start + 7 from weeks
)
insert into study.periods
select user_id, kind, start, sum(xp), sum(minutes), (select status = 1 from identity.users where id = user_id)
from all_periods join study.days on day >= start and day < next
group by user_id, kind, start;
