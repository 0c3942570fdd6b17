alter table identity.users
  add column full_name text not null generated always as (first_name || ' ' || last_name) stored;
