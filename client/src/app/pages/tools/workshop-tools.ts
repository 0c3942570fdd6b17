/*
 * Holds the catalogue of study tools with the categories they are grouped by, and the search over
 * both. Each entry pairs what the grid shows with a lazily imported component, so a tool's code is
 * fetched apart from this list. filterTools narrows the list by category and name, and countFor
 * measures its result, so a count cannot disagree with what the filter finds. The arrays are
 * shared constants and nothing here changes them.
 */
import { lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';

/**
 * 'all' is a choice of filter only: it stands beside the real categories so that one value can say
 * what is selected.
 */
export type CategoryId = 'all' | 'time' | 'test' | 'plan' | 'analyze' | 'note' | 'health';

/**
 * One entry of the grid. A new tool needs just such an entry in workshopTools, as the filter and
 * the counts read that array.
 */
export interface WorkshopTool {
  /**
   * Unique within workshopTools and written by hand; filtering does not depend on it.
   */
  id: number;
  name: string;
  desc: string;
  /**
   * Without 'all', so the compiler refuses a tool that belongs to no real category.
   */
  category: Exclude<CategoryId, 'all'>;
  icon: string;
  /**
   * Any CSS colour: most entries use a theme variable, one a plain hex value.
   */
  iconColor: string;
  /** What the open tool shows. */
  part: ReturnType<typeof lazyPart>;
}

/**
 * One entry for each CategoryId. The array type does not enforce that, so a category added to the
 * union has to be added here by hand too.
 */
export const categories: { id: CategoryId; label: string; icon: string }[] = [
  { id: 'all', label: 'همه', icon: 'grid' },
  { id: 'time', label: 'زمان', icon: 'clock' },
  { id: 'test', label: 'تست', icon: 'energy' },
  { id: 'plan', label: 'برنامه', icon: 'target' },
  { id: 'analyze', label: 'تحلیل', icon: 'bar-chart' },
  { id: 'note', label: 'یادداشت', icon: 'edit' },
  { id: 'health', label: 'سلامت', icon: 'drop' },
];

/** In the order of the grid. */
export const workshopTools: WorkshopTool[] = [
  {
    id: 1,
    name: 'تمرکز',
    desc: 'تایمر پومودورو',
    category: 'time',
    icon: 'clock',
    iconColor: 'var(--color-primary)',
    part: lazyPart(
      () => import('./pomodoro/pomodoro-tool'),
      module => module.PomodoroTool,
    ),
  },
  {
    id: 2,
    name: 'کارهای امروز',
    desc: 'برنامه روزانه',
    category: 'plan',
    icon: 'list',
    iconColor: 'var(--color-success)',
    part: lazyPart(
      () => import('./todos/todos-tool'),
      module => module.TodosTool,
    ),
  },
  {
    id: 3,
    name: 'روزشمار',
    desc: 'شمارش معکوس',
    category: 'time',
    icon: 'calendar',
    iconColor: 'var(--color-primary)',
    part: lazyPart(
      () => import('./countdowns/countdowns-tool'),
      module => module.CountdownsTool,
    ),
  },
  {
    id: 4,
    name: 'سرعت تست',
    desc: 'سنجش سرعت',
    category: 'test',
    icon: 'energy',
    iconColor: 'var(--color-orange)',
    part: lazyPart(
      () => import('./speed-test/speed-test-tool'),
      module => module.SpeedTestTool,
    ),
  },
  {
    id: 5,
    name: 'درصد تست',
    desc: 'محاسبه درصد',
    category: 'test',
    icon: 'percent',
    iconColor: '#F43F5E',
    part: lazyPart(
      () => import('./percent/percent-tool'),
      module => module.PercentTool,
    ),
  },
  {
    id: 6,
    name: 'تایمر پیشرفته',
    desc: 'زمان‌بندی دقیق',
    category: 'time',
    icon: 'timer',
    iconColor: 'var(--color-primary)',
    part: lazyPart(
      () => import('./timer/timer-tool'),
      module => module.TimerTool,
    ),
  },
  {
    id: 7,
    name: 'مقایسه آماری',
    desc: 'تحلیل پیشرفت',
    category: 'analyze',
    icon: 'bar-chart',
    iconColor: 'var(--color-success)',
    part: lazyPart(
      () => import('./stats/stats-tool'),
      module => module.StatsTool,
    ),
  },
  {
    id: 8,
    name: 'هدف هفتگی',
    desc: 'هدف‌گذاری',
    category: 'plan',
    icon: 'target',
    iconColor: 'var(--color-primary)',
    part: lazyPart(
      () => import('./weekly-goal/weekly-goal-tool'),
      module => module.WeeklyGoalTool,
    ),
  },
  {
    id: 9,
    name: 'شبیه‌ساز منفی',
    desc: 'تحلیل خطا',
    category: 'analyze',
    icon: 'minus',
    iconColor: 'var(--color-error)',
    part: lazyPart(
      () => import('./negative-marks/negative-marks-tool'),
      module => module.NegativeMarksTool,
    ),
  },
  {
    id: 10,
    name: 'فلش‌کارت',
    desc: 'حفظیات سریع',
    category: 'note',
    icon: 'layers',
    iconColor: 'var(--color-warning)',
    part: lazyPart(
      () => import('./flashcards/flashcards-tool'),
      module => module.FlashcardsTool,
    ),
  },
  {
    id: 11,
    name: 'یادداشت سریع',
    desc: 'نوشتن لحظه‌ای',
    category: 'note',
    icon: 'edit',
    iconColor: 'var(--color-success)',
    part: lazyPart(
      () => import('./quick-note/quick-note-tool'),
      module => module.QuickNoteTool,
    ),
  },
  {
    id: 12,
    name: 'اشتباهات',
    desc: 'ثبت خطاها',
    category: 'test',
    icon: 'alert',
    iconColor: 'var(--color-error)',
    part: lazyPart(
      () => import('./mistakes/mistakes-tool'),
      module => module.MistakesTool,
    ),
  },
  {
    id: 13,
    name: 'تنفس و آب',
    desc: 'سلامت مطالعه',
    category: 'health',
    icon: 'drop',
    iconColor: 'var(--color-primary)',
    part: lazyPart(
      () => import('./breathing/breathing-tool'),
      module => module.BreathingTool,
    ),
  },
  {
    id: 14,
    name: 'فرمول‌نامه',
    desc: 'مرجع فرمول',
    category: 'note',
    icon: 'book',
    iconColor: 'var(--color-warning)',
    part: lazyPart(
      () => import('./formulas/formulas-tool'),
      module => module.FormulasTool,
    ),
  },
];

/**
 * Counts a category regardless of any search: 'time' gives 3 (ids 1, 3 and 6), 'health' gives 1
 * and 'all' gives 14.
 */
export function countFor(category: CategoryId): number {
  // An empty query is contained in every name, so only the category decides.
  return filterTools(category, '').length;
}

/** The tools of a category whose name holds what is sought, exactly as it is written. */
export function filterTools(category: CategoryId, query: string): WorkshopTool[] {
  // Spaces around the query would otherwise have to occur in the name too. A query of spaces alone
  // becomes empty and matches everything.
  const sought = query.trim();
  // Both conditions must hold, and the description is not searched. filter returns a new array in
  // the order of the grid, empty when nothing fits.
  return workshopTools.filter(
    tool => (category === 'all' || tool.category === category) && tool.name.includes(sought),
  );
}
