import type { StudyFacts } from '../study-facts';
import { fold, nameIn } from './spoken-text';

/** What schools teach in the years from the first to the last: to all, or to a track. The main subjects come first. */
const taught: [first: number, last: number, track: string | null, subjects: string][] = [
  [1, 2, null, 'ریاضی، ادبیات فارسی، علوم تجربی، قرآن'],
  [3, 6, null, 'ریاضی، علوم تجربی، ادبیات فارسی، مطالعات اجتماعی، قرآن'],
  [7, 9, null, 'ریاضی، علوم تجربی، عربی، زبان انگلیسی، ادبیات فارسی، مطالعات اجتماعی، معارف اسلامی، قرآن'],
  [10, 12, 'تجربی', 'زیست‌شناسی، شیمی، فیزیک، ریاضی'],
  [11, 11, 'تجربی', 'زمین‌شناسی'],
  [10, 10, 'ریاضی', 'ریاضی، فیزیک، شیمی، هندسه'],
  [11, 11, 'ریاضی', 'حسابان، فیزیک، شیمی، هندسه، آمار و احتمال'],
  [12, 12, 'ریاضی', 'حسابان، فیزیک، شیمی، هندسه، ریاضیات گسسته'],
  [10, 10, 'انسانی', 'علوم و فنون ادبی، عربی، منطق، ریاضی و آمار، تاریخ، جامعه‌شناسی، اقتصاد، جغرافیا'],
  [11, 11, 'انسانی', 'علوم و فنون ادبی، عربی، فلسفه، ریاضی و آمار، تاریخ، جامعه‌شناسی، روان‌شناسی، جغرافیا'],
  [12, 12, 'انسانی', 'علوم و فنون ادبی، عربی، فلسفه، ریاضی و آمار، تاریخ، جامعه‌شناسی، جغرافیا'],
  [10, 12, 'معارف', 'علوم و معارف قرآنی، عربی، اصول عقاید، علوم و فنون ادبی، تاریخ'],
  [10, 10, 'معارف', 'منطق'],
  [11, 12, 'معارف', 'فلسفه'],
  [10, 12, 'هنر', 'درس‌های رشته‌ات'],
  [10, 12, 'فنی و حرفه‌ای', 'درس‌های رشته‌ات، ریاضی'],
  [10, 12, null, 'ادبیات فارسی، زبان انگلیسی، عربی، معارف اسلامی'],
  [10, 10, null, 'جغرافیا'],
  [11, 11, null, 'تاریخ'],
];
export const FIRST_WITH_TRACKS = 10;
export const LAST_YEAR = 12;

const rows = taught.map(([first, last, track, subjects]) => ({
  ...{ first, last, track },
  isOfTrack: track === null ? () => true : nameIn(track),
  subjects: subjects.split('، '),
}));

/** Those of a year and track. Who is out of school, or gave only a track, is taken for the last year. */
export function subjectsAtSchool({ schoolYear, track }: Pick<StudyFacts, 'schoolYear' | 'track'>): string[] {
  const year = schoolYear ?? (track ? LAST_YEAR : 0);
  const own = rows.filter(
    ({ first, last, isOfTrack }) => first <= year && year <= last && isOfTrack(fold(track ?? '')),
  );
  return [...new Set(own.flatMap(({ subjects }) => subjects))];
}

/** With what is taught under another name in the last years: whoever wants no "ریاضی" wants no "حسابان" either. */
export const withParts = (subjects: readonly string[]) =>
  subjects.flatMap(name => (name === 'ریاضی' ? [name, 'حسابان', 'ریاضیات گسسته'] : name));

export const schoolSubjects = new Set(rows.flatMap(({ subjects }) => subjects));

/** What the entrance exam of each track is about, with how much it weighs there compared with the others. */
const entranceExams: [track: string, subjects: string][] = [
  ['تجربی', 'زیست‌شناسی 4، شیمی 3، فیزیک 2، ریاضی 2، زمین‌شناسی'],
  ['ریاضی', 'ریاضی 4، فیزیک 3، شیمی 2'],
  [
    'انسانی',
    'علوم و فنون ادبی، عربی، فلسفه، ریاضی و آمار، تاریخ، جامعه‌شناسی، اقتصاد، منطق، جغرافیا، روان‌شناسی',
  ],
  ['هنر', 'درک عمومی هنر، خلاقیت تصویری و تجسمی، درک عمومی ریاضی و فیزیک، ترسیم فنی، خواص مواد'],
  ['زبان', 'زبان انگلیسی'],
];
const inTurns = entranceExams.map(([track, subjects]) => ({
  isNamed: nameIn(track),
  subjects: subjects
    .split('، ')
    .flatMap(each => {
      const [, subject, weight = '1'] = /^(.+?)(?: (\d))?$/.exec(each)!;
      return Array.from({ length: Number(weight) }, (_, i) => ({
        subject: subject!,
        at: (i + 0.5) / Number(weight),
      }));
    })
    .sort((one, other) => one.at - other.at)
    .map(({ subject }) => subject),
}));

/** Of the track that a text names, each subject as often as it weighs, spread evenly. */
export const subjectsOfEntranceExam = (folded: string) =>
  inTurns.find(({ isNamed }) => isNamed(folded))?.subjects;

/** Whether the entrance exam of a track asks about a subject: it does about all that only this track has. */
export const isInEntranceExam = (subject: string, track: string) =>
  subjectsOfEntranceExam(fold(track))?.includes(subject) ||
  rows.some(row => row.track && row.isOfTrack(fold(track)) && row.subjects.includes(subject));
