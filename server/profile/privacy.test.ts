/*
 * Checks, through real requests, what a person's profile, milestones, study and list entries tell
 * five kinds of viewer under seven sets of privacy flags. One account is filled once with data
 * that leaves a trace in each request. For each case the flags are saved, each viewer named there
 * asks, and the answers are boiled down to a line of words that must equal the expected one. A
 * part that is refused or empty leaves no word, so a leak shows up as a word too many.
 */
import { expect, test } from 'vitest';
import type { HeatmapEntry, RhythmBucket } from '#contract/analytics';
import type { LeaderboardWindow } from '#contract/arena';
import type { MilestoneRecord, PublicProfilePreview, TimelinePage, UserProfileView } from '#contract/profile';
import type { UserSearchRow } from '#contract/social';
import type { PrivacyFlags } from '#contract/settings';
import { startServer } from '../test/server';

/**
 * Spread before the flags of each case, so a case names only what it closes and nothing stays
 * closed from the case before.
 */
const OPEN = { isPublic: true, showActivity: true, showStats: true, showTimeline: true, showBadges: true };

/** Followers, search and the leaderboard. */
const OWN_LISTS = 'people | grade | board';
/**
 * Others can also come upon Sara while exploring; her own line leaves `explored` out, as exploring
 * does not show her to herself.
 */
const LISTS = 'people | grade | explored | board';

// What each request tells about Sara. A word stands for what is told, nothing for what is kept back.
const CASES: [what: string, flags: Partial<PrivacyFlags>, expected: Record<string, string>][] = [
  [
    'everything open',
    {},
    {
      self: `about stats badges milestones:2 | timeline:2+1 | list:2 | days | rhythm | ${OWN_LISTS}`,
      follower: `about stats badges milestones:1 | timeline:1+1 | list:1 | days | rhythm | ${LISTS}`,
      asker: `about stats badges milestones:1 | timeline:1+1 | list:1 | days | rhythm | ${LISTS}`,
      stranger: `about stats badges milestones:1 | timeline:1+1 | list:1 | days | rhythm | ${LISTS}`,
      visitor: 'name photo',
    },
  ],
  [
    'a private account',
    { isPublic: false },
    {
      self: `about stats badges milestones:2 | timeline:2+1 | list:2 | days | rhythm | ${OWN_LISTS}`,
      follower: 'about stats badges milestones:1 | timeline:1+1 | list:1 | days | rhythm | people | grade',
      asker: '',
      stranger: '',
      visitor: '',
    },
  ],
  [
    'activity hidden',
    { showActivity: false },
    {
      self: `about stats badges milestones:2 | timeline:2+1 | list:2 | days | rhythm | ${OWN_LISTS}`,
      follower: `about stats badges milestones:1 | timeline:1+0 | list:1 | ${LISTS}`,
      stranger: `about stats badges milestones:1 | timeline:1+0 | list:1 | ${LISTS}`,
      visitor: 'name photo',
    },
  ],
  [
    'stats hidden',
    { showStats: false },
    {
      self: `about stats badges milestones:2 | timeline:2+1 | list:2 | days | rhythm | ${OWN_LISTS}`,
      follower: 'about milestones:1 | timeline:1+1 | list:1 | days | rhythm | people | grade | explored',
      stranger: 'about milestones:1 | timeline:1+1 | list:1 | days | rhythm | people | grade | explored',
    },
  ],
  [
    'timeline hidden',
    { showTimeline: false },
    {
      self: `about stats badges milestones:2 | timeline:2+1 | list:2 | days | rhythm | ${OWN_LISTS}`,
      follower: `about stats badges | days | rhythm | ${LISTS}`,
      stranger: `about stats badges | days | rhythm | ${LISTS}`,
    },
  ],
  [
    'badges hidden',
    { showBadges: false },
    {
      self: `about stats badges milestones:2 | timeline:2+1 | list:2 | days | rhythm | ${OWN_LISTS}`,
      follower: `about stats milestones:1 | timeline:1+1 | list:1 | days | rhythm | ${LISTS}`,
      stranger: `about stats milestones:1 | timeline:1+1 | list:1 | days | rhythm | ${LISTS}`,
    },
  ],
  [
    'all hidden from followers of a private account',
    { isPublic: false, showActivity: false, showStats: false, showTimeline: false, showBadges: false },
    { follower: 'about | people | grade', stranger: '', visitor: '' },
  ],
];

test('every request about a person tells each viewer what the owner lets them see', async () => {
  // The clock stands still a few days after the study below, so the outcome does not depend on the
  // day the test runs.
  const { signUp, sql, send } = await startServer(undefined, () => new Date('2026-11-10T12:00:00Z'));
  const sara = await signUp('سارا');
  const viewers = {
    self: sara,
    follower: await signUp('رضا'),
    asker: await signUp('مینا'),
    stranger: await signUp('علی'),
  };
  // Written straight to the table: the search and the public address below look for `sara`, and
  // the words `about` and `photo` need a bio, a grade and a picture.
  await sql`
    update identity.users set username = 'sara', bio = 'عاشق ریاضی', grade = 'دهم', avatar_url = '/photo'
    where id = ${sara.id}`;
  // The last value is `accepted`: the follower is let in, the asker still waits. On a private
  // account that alone parts `follower` from `asker`.
  await sql`
    insert into profile.follows values
      (${viewers.follower.id}, ${sara.id}, true), (${viewers.asker.id}, ${sara.id}, false)`;
  await sql`insert into study.totals (user_id, xp, minutes) values (${sara.id}, 5000, 700)`;
  // 42000 seconds are 700 minutes, the same as in the totals. That is above the 60 minutes a day
  // needs to stand on the timeline, so it gives the `+1` in `timeline:2+1`.
  await sql`insert into study.days (user_id, day, timed_seconds) values (${sara.id}, '2026-11-01', 42000)`;
  await sql`
    insert into study.ledger (user_id, day, entry_id, timed, started_at, ended_at, seconds)
    values (${sara.id}, '2026-11-01', gen_random_uuid(), true, '2026-11-01T08:00Z', '2026-11-01T09:00Z', 3600)`;
  // One public and one private milestone: Sara counts 2, anybody else who may look counts 1.
  for (const isPublic of [true, false]) {
    await sara.post('/identity/profile/milestones', {
      title: 'قبولی',
      description: null,
      occurredOn: '2026-05-01',
      category: 0,
      linkUrl: null,
      isPinned: false,
      isPublic,
    });
  }

  // Asks everything as one viewer and sums it up. The order of the words here is the order in
  // CASES, so a new word must be put at the same place in both.
  const told = async (viewer: typeof sara) => {
    const about = `/identity/users/${sara.id}`;
    // The profile is answered even when the account is closed, only with its parts blanked, hence
    // the `!`. The requests read with `?.` may be refused and then carry no data.
    const profile = (await viewer.get<UserProfileView>(`${about}/profile`)).data!;
    // With activity hidden the timeline still opens but loses its study days, which turns `1+1`
    // into `1+0`. With the timeline hidden it is refused, and the word goes away.
    const items = (await viewer.get<TimelinePage>(`${about}/timeline`)).data?.items;
    const list = (await viewer.get<MilestoneRecord[]>(`${about}/milestones`)).data;
    const days = (await viewer.get<HeatmapEntry[]>(`/analytics/heatmap/${sara.id}`)).data;
    const rhythm = (await viewer.get<RhythmBucket[]>(`/analytics/rhythm/${sara.id}`)).data;
    const followers = (await viewer.get<UserSearchRow[]>(`${about}/followers`)).data;
    // Sara follows nobody, so this list is empty when it is allowed. An empty array is still
    // truthy, so `people` asks for at least one follower but only for an answer here.
    const following = (await viewer.get<UserSearchRow[]>(`${about}/following`)).data;
    // Undefined when the search finds nobody. A private account may be found without its grade, so
    // the grade is what is tested, not the row.
    const found = (await viewer.get<UserSearchRow[]>('/identity/users/search?q=sara')).data![0];
    const explored = (await viewer.get<UserSearchRow[]>('/identity/users/explore')).data!;
    const { top } = (await viewer.get<LeaderboardWindow>('/leaderboard/users/window')).data!;
    const milestones = items?.filter(({ kind }) => kind === 'Milestone').length;
    // A hidden profile sends zeros for the four figures, so a single one above zero is enough to
    // tell `stats`.
    const { totalXp, level, streak, totalStudyMinutes, isSelf, canView, showBadges } = profile;
    return [
      [
        profile.bio && profile.grade && 'about',
        (totalXp || level || streak || totalStudyMinutes) && 'stats',
        (isSelf || (canView && showBadges)) && totalXp && 'badges', // made of the stats
        profile.milestonesCount && `milestones:${profile.milestonesCount}`,
      ]
        .filter(Boolean)
        .join(' '),
      items && `timeline:${milestones}+${items.length - milestones!}`,
      list && `list:${list.length}`,
      days?.length && 'days',
      rhythm?.some(({ systemMinutes }) => systemMinutes) && 'rhythm',
      followers?.length && following && 'people',
      (found?.grade || viewer === sara) && 'grade', // nobody finds themselves
      explored.some(({ id }) => id === sara.id) && 'explored',
      top.some(({ userId }) => userId === sara.id) && 'board',
    ]
      .filter(Boolean)
      .join(' | ');
  };
  // Sent without a session. The id comes back for a private account too, while its name and
  // picture are replaced, which leaves the empty string expected there.
  const toldVisitor = async () => {
    const { data } = await send<PublicProfilePreview>('GET', '/identity/public/users/sara');
    expect(data!.userId).toBe(sara.id);
    return [data!.displayName.includes('سارا') && 'name', data!.avatarUrl && 'photo']
      .filter(Boolean)
      .join(' ');
  };

  for (const [what, flags, expected] of CASES) {
    // The flags must be saved before the follow is reset: opening the account accepts waiting
    // requests, and the asker would otherwise enter the next private case as a follower.
    await sara.put('/identity/profile/privacy', { ...OPEN, ...flags });
    // Her request was accepted while the account was open to all.
    await sql`update profile.follows set accepted = false where follower_id = ${viewers.asker.id}`;
    // Only the viewers that a case names are asked; one left out is not checked there.
    for (const [name, sees] of Object.entries(expected)) {
      const seen =
        name === 'visitor' ? await toldVisitor() : await told(viewers[name as keyof typeof viewers]);
      // Case and viewer stand on both sides, so a failure says which of them went wrong.
      expect(`${what}, ${name}: ${seen}`).toBe(`${what}, ${name}: ${sees}`);
    }
  }
  // Without a session these are refused before any privacy rule counts, even though the last case
  // left the account private.
  for (const path of ['profile', 'followers', 'timeline']) {
    expect(await send('GET', `/identity/users/${sara.id}/${path}`)).toMatchObject({ status: 401 });
  }
});
