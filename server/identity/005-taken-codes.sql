-- By which request it was used up. Only a repeat of that one, whose answer was lost, may use it again.
alter table identity.codes add column taken_by uuid;
