create schema season;

-- Seasons that somebody has chosen, from a moment on, in place of the calendar's. No theme: back to the calendar.
create table season.choices (
  starts_at  timestamptz primary key,
  theme      text
);
