-- What a device sends has an id, and so has the first activity that comes of it. Where it takes more of them, as on the
-- next day or after other study, the others name that one.
alter table study.activities drop column sent_from, drop column sent_until, add column part_of uuid;
create index on study.activities (part_of) where part_of is not null;
