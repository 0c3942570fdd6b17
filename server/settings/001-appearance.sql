create schema settings;

-- No row means that the user never chose anything.
create table settings.appearance (
  user_id        uuid primary key references identity.users on delete cascade,
  theme_id       text not null,
  theme_mode     text not null,
  font_scale     smallint not null,
  reduce_motion  boolean not null
);
