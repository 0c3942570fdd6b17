-- A rank tells how much somebody studies, so only those have one whose figures everybody may see.
create function study.is_ranked(person identity.users) returns boolean language sql immutable as $$
  select person.status = 1 and person.is_public and person.show_stats
$$;

update study.totals set is_ranked = false
from identity.users where id = user_id and is_ranked and not study.is_ranked(users);
update study.periods set is_ranked = false
from identity.users where id = user_id and is_ranked and not study.is_ranked(users);

-- The others have a place of their own in the same order, which they alone see.
drop index study.periods_kind_start_xp_user_id_idx;
create index on study.periods (kind, start, xp, user_id) include (is_ranked) where xp > 0;
drop index study.totals_xp_user_id_idx;
create index on study.totals (xp, user_id) include (is_ranked) where xp > 0;

-- The totals first, as whoever changes a student's study holds them.
create or replace function study.rank_open_accounts() returns trigger language plpgsql as $$
begin
  update study.totals set is_ranked = study.is_ranked(new) where user_id = new.id;
  update study.periods set is_ranked = study.is_ranked(new) where user_id = new.id;
  return null;
end $$;
drop trigger rank_open_accounts on identity.users;
create trigger rank_open_accounts after update of status, is_public, show_stats on identity.users
  for each row when (study.is_ranked(old) <> study.is_ranked(new)) execute function study.rank_open_accounts();
