-- Each attempt takes a while to be forgotten, one after the other: ends_at is when none of them counts any more.
delete from identity.attempts;
alter table identity.attempts drop column count;

-- A device on which the student was signed in before has codes of its own, which no stranger can replace or use up.
alter table identity.codes add column device text not null default '';
alter table identity.codes drop constraint codes_pkey, add primary key (phone, purpose, device);
