alter table app.landing_stats add column studying bigint not null default 0;
