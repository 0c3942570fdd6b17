create schema social;

-- A request is answered by its id. Lists show the latest first.
alter table profile.follows add column id uuid not null unique default gen_random_uuid();
drop index profile.follows_followed_id_accepted_idx;
create index on profile.follows (followed_id, accepted, created_at desc, follower_id);
create index on profile.follows (follower_id, accepted, created_at desc, followed_id);

create index on identity.users (status, is_public, created_at desc, id);
create index on identity.users (status, is_public, grade, created_at desc, id);
create index on identity.users (status, is_public, field, created_at desc, id);
create index on identity.users (status, is_public, grade, field, created_at desc, id);

-- The words of a name, however it was typed. They are folded here and not in the server, so that whoever changes a
-- name need not think of it, and so that what is sought is folded alike.
create function social.words(name text) returns text[] language sql immutable as $$
  with plain (letters) as (
    select translate(translate(lower(normalize(name, nfkc)),
      'يىئكآأإٱةۀەؤ', 'یییکااااهههو'),
      '۰۱۲۳۴۵۶۷۸۹٠١٢٣٤٥٦٧٨٩', '01234567890123456789')
  )
  select array_remove(regexp_split_to_array(
    regexp_replace(letters, '[\u0640\u064b-\u065f\u0670]', '', 'g'), -- stretched letters and vowel signs
    '[\s@''._\u200b-\u200f-]+'), '')
  from plain
$$;

-- A name is found by the beginning of any of its words and whatever follows, the spaces left out: for many a name
-- nobody knows whether it has one. After the last word the first one follows.
create table social.names (
  name     text collate "C" not null,
  user_id  uuid not null references identity.users on delete cascade,
  primary key (name, user_id)
);
create index on social.names (user_id, name);

create function social.keep_names() returns trigger language plpgsql as $$
begin
  delete from social.names where user_id = new.id;
  insert into social.names
  select distinct array_to_string(words[first:] || words[:first - 1], ''), new.id
  from (values (social.words(new.first_name || ' ' || new.last_name)), (social.words(new.username))) given (words),
    generate_subscripts(words, 1) first
  where new.status = 1;
  return null;
end $$;
create trigger keep_names after insert or update of first_name, last_name, username, status on identity.users
  for each row execute function social.keep_names();
update identity.users set status = status;
