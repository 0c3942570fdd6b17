drop table notifications.reminders;
