/*
 * Creates or fills a record, then sends two edits that change different fields of it and checks
 * that neither undoes the other. A lock on the record's table holds both back until they wait at
 * the same time, so the overlap doesn't depend on luck. Once it is released they finish, and the
 * single stored row must show both changes.
 */
import { expect, test } from 'vitest';
import { startServer } from '../test/server';

const day = '2026-03-02';
const at = (time: string) => `${day}T${time}:00Z`;
/**
 * Noon falls after the study that ends at 09:00 and before the event that starts at 14:00.
 */
const now = () => new Date(at('12:00'));

const event = {
  ...{ startAt: at('14:00'), endAt: at('15:00'), isAllDay: false },
  ...{ title: 'ریاضی', reminderMinutes: 15, color: '#112233' },
};
const study = {
  ...{ startedAt: at('08:00'), endedAt: at('09:00'), date: day },
  ...{ durationMinutes: 60, activityType: 'test' },
};
const milestone = {
  ...{ title: 'ریاضی', description: null, linkUrl: null },
  ...{ occurredOn: day, category: 7, isPinned: false, isPublic: true },
};
const room = { title: 'ریاضی', capacity: 5, isPublic: false, voiceEnabled: false, pttEnabled: false };
const profile = {
  ...{ firstName: 'سارا', lastName: 'کریمی', bio: '', grade: '', field: '', headline: null, school: null },
  ...{ isPublic: true, targetGoal: null, birthDate: null, city: null, cityId: null, provinceId: null },
  ...{ instagramUrl: null, telegramUrl: null, youtubeUrl: null, websiteUrl: null },
};
const flags = { isPublic: true, showActivity: true, showStats: true, showTimeline: true, showBadges: true };
const look = { themeId: 'aurora-night', themeMode: 'dark', fontScale: 100, reduceMotion: false };
const goals = { pomodoroFocusMinutes: 25, pomodoroBreakMinutes: 5, dailyGoalMinutes: 180 };
const alarms = {
  ...{ calendarReminder: true, studyReminder: true, followers: true },
  ...{ leaderboard: true, dailyRoom: true },
};

// The two changes of a row must touch different fields and differ from the record, or a lost edit
// would go unnoticed.
test.each<[address: string, table: string, record: object, one: object, other: object]>([
  [
    '/knowledge/notes/:id',
    'knowledge.notes',
    { title: '۱', content: '' },
    { title: 'حد' },
    { content: 'حد' },
  ],
  ['/calendar/events/:id', 'calendar.events', event, { title: 'حد' }, { notes: 'فصل ۲' }],
  ['/study/activities/:id', 'study.activities', study, { subjectName: 'فیزیک' }, { notes: 'فصل ۲' }],
  ['/identity/profile/milestones/:id', 'profile.milestones', milestone, { title: 'حد' }, { isPinned: true }],
  ['/rooms/:id', 'rooms.rooms', room, { title: 'حد' }, { capacity: 10 }],
  ['/identity/profile', 'identity.users', profile, { bio: 'عاشق ریاضی' }, { school: 'فرزانگان' }],
  ['/identity/profile/privacy', 'identity.users', flags, { showStats: false }, { showBadges: false }],
  ['/identity/preferences', 'settings.appearance', look, { themeMode: 'light' }, { reduceMotion: true }],
  ['/identity/preferences/study', 'profile.study_preferences', goals, ...twoOf(goals, 10)],
  ['/identity/preferences/notifications', 'notifications.preferences', alarms, ...twoOf(alarms, false)],
])('two edits of %s at the same time both hold', async (path, table, record, one, other) => {
  const { sql, signUp, send } = await startServer(undefined, now);
  const { headers, post, put } = await signUp();
  const list = path.replace('/:id', '');
  // An address without an id equals its list, so its record is put in place, not posted.
  const { data } = await (path === list ? put : post)<{ id: string }>(list, record);
  // Each edit sends the whole record, with the other's field still at its old value; only the
  // header tells which field counts.
  const edit = (change: object) =>
    send('PUT', path.replace(':id', data!.id), {
      headers: { ...headers, 'x-edited-fields': Object.keys(change).join() },
      body: { ...record, ...change },
    });

  // Both are on their way before either can write.
  const answers = await sql.begin(async tx => {
    // This mode blocks writes but lets plain reads through, so an edit can read the old record and
    // then gets stuck.
    await tx`lock table ${tx(table)} in share row exclusive mode`;
    const sent = Promise.all([edit(one), edit(other)]);
    // Asked outside `tx`, because within one transaction this view repeats its first snapshot.
    const waiting = () => sql`
      select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`;
    await expect.poll(async () => (await waiting()).length).toBe(2);
    // A bare promise would be awaited before the commit, while the edits wait for that commit to
    // free the table.
    return () => sent;
  });
  for (const answer of await answers()) expect(answer).toMatchObject({ success: true });
  expect(await sql`select * from ${sql(table)}`).toMatchObject([{ ...one, ...other }]);
});

/**
 * For `goals` and 10 it gives `pomodoroFocusMinutes: 10` and `pomodoroBreakMinutes: 10`, in place
 * of 25 and 5.
 */
function twoOf(record: object, value: unknown): [object, object] {
  const [one, other] = Object.keys(record);
  return [{ [one!]: value }, { [other!]: value }];
}
