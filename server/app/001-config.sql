create schema app;

-- One row. Whoever changes it, every running server follows at once.
create table app.config (
  only_row boolean primary key default true check (only_row),
  maintenance boolean not null default false,
  maintenance_message text,
  registration_open boolean not null default true,
  rating numeric(2, 1) not null default 0, -- what users give the app in its stores, as the operator reads it there
  features jsonb not null default '{
    "dailyRoom": true,
    "leaderboard": true,
    "challenges": true,
    "studyRooms": true,
    "rooms": { "v2": true, "voice": true, "voiceE2ee": true, "search": true }
  }',
  update jsonb not null default '{
    "minimumSupportedVersion": "0.0.0",
    "latestVersion": "0.0.0",
    "androidStoreUrl": "",
    "iosStoreUrl": "",
    "androidDirectUrl": "",
    "notes": ""
  }'
);
insert into app.config default values;

create function app.tell_config() returns trigger language plpgsql as $$
begin
  notify app_config;
  return null;
end $$;

create trigger tell after update on app.config execute function app.tell_config();
