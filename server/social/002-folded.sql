-- A text without regard to letter forms, digits' script, spaces and half-spaces.
create function social.folded(written text) returns text language sql immutable as $$
  select array_to_string(social.words(written), '')
$$;

-- Students write their grade and field as they like; whoever explores by one finds them all the same.
drop index identity.users_status_is_public_grade_created_at_id_idx;
drop index identity.users_status_is_public_field_created_at_id_idx;
drop index identity.users_status_is_public_grade_field_created_at_id_idx;
create index on identity.users (status, is_public, social.folded(grade), created_at desc, id);
create index on identity.users (status, is_public, social.folded(field), created_at desc, id);
create index on identity.users
  (status, is_public, social.folded(grade), social.folded(field), created_at desc, id);
