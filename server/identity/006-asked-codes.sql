-- By which request it was sent. A repeat of that one, whose answer was lost, sends no other.
alter table identity.codes add column asked_by uuid;
