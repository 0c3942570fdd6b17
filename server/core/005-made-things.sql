-- What a request has made, if anything: once that is deleted, the same request makes it anew.
alter table answered add column made uuid;
