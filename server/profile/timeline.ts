import type { TimelineItem, TimelinePage } from '#contract/profile';
import { formatMinutesText } from '#contract/rules/minutes-text';
import type { Query } from '../core/database';
import { listLongDays } from '../study/totals';
import { milestonesBefore } from './milestones';
import { requireVisible, type Viewing } from './visibility';

/** A day with less study does not stand on the road that a student has come. */
const MIN_MINUTES = 60;

/** Where an item stands: the newest day first, on it the latest written milestone, and its study last. */
interface Place {
  day: string;
  number: number;
}
const TOP: Place = { day: '9999-12-31', number: 0 };

const isAfter = (a: Place, b: Place) => a.day > b.day || (a.day === b.day && a.number > b.number);

/** What happened in a student's life with study: written milestones, among the days of much study. */
export async function findTimeline(
  sql: Query,
  { viewerId, userId }: Viewing,
  { take, cursor }: { take: number; cursor?: string | undefined },
): Promise<TimelinePage> {
  const { isSelf, sees } = await requireVisible(sql, { viewerId, userId }, 'timeline');
  const top = cursor ? read(cursor) : TOP;
  const limit = take + 1; // one more tells whether there are more
  const [milestones, days] = await Promise.all([
    milestonesBefore(sql, userId, { ...top, limit, withPrivate: isSelf }),
    sees('activity')
      ? listLongDays(sql, userId, { least: MIN_MINUTES, until: top.day, limit: limit + 1 })
      : [],
  ]);
  const placed = [
    ...milestones.map(({ number, milestone }) => ({
      place: { day: milestone.occurredOn, number },
      item: { kind: 'Milestone' as const, minutes: 0, ...milestone },
    })),
    ...days.map(({ day, minutes }) => ({ place: { day, number: 0 }, item: studyDay(day, minutes) })),
  ]
    .filter(({ place }) => isAfter(top, place))
    .sort((a, b) => (isAfter(a.place, b.place) ? -1 : 1));

  const page = placed.slice(0, take);
  const hasMore = placed.length > take;
  const last = page.at(-1)?.place;
  return {
    items: page.map(({ item }) => item),
    nextCursor: hasMore && last ? `${last.day}.${last.number}` : null,
    hasMore,
  };
}

function read(cursor: string): Place {
  const [day = '', number] = cursor.split('.');
  return { day, number: Number(number) };
}

function studyDay(day: string, minutes: number): TimelineItem {
  return {
    id: `study-${day}`,
    kind: 'StudyDay',
    title: `${formatMinutesText(minutes)} مطالعه`,
    description: null,
    occurredOn: day,
    category: null,
    icon: null,
    color: null,
    linkUrl: null,
    isPinned: false,
    isPublic: true,
    minutes,
  };
}
