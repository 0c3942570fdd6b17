import type { Question } from './question';
import { kindOf, wantedOf } from './labels';

/** They tell what holds for an exam or a school, and are no way to study. */
const facts = new Set([
  ...['coefficients', 'exam-subjects', 'final-subjects', 'general-subjects', 'finals', 'rules-of-the-year'],
  ...['scaled-score', 'subgroups', 'quota', 'books-of-the-exam', 'how-average-is-made', 'universities'],
  ...[
    'what-counts-in-average',
    'repair-of-grades',
    'tracks',
    'fields-for-jobs',
    'ask-school',
    'failed-subject',
  ],
]);
const noMore = 'دقیق‌تر از این را نمی‌دانم؛ از مدرسه یا مشاورت بپرس.';

/** What else there is to say to a short question about a tip, whatever the tip was. */
const words: [asked: RegExp, said: string][] = [
  [
    /نمی ?(?:تون|ش)|نشد|سخت|وقت ندارم|حوصله|زیاده/,
    'پس کوچک‌ترش کن: فقط ده دقیقه، از آسان‌ترین بخشش. همین هم حساب است و کم‌کم راحت‌تر می‌شود.',
  ],
  [
    /(?:^| )(?:اگه|اگر)/,
    'ایرادی ندارد: فردایش از همان‌جا ادامه بده و چیزی را جبران نکن. اگر چند بار پیش آمد، سهم هر روز را نصف کن.',
  ],
  [/(?:^| )چرا/, 'چون برای بیشتر آدم‌ها جواب می‌دهد. یک هفته امتحانش کن؛ اگر به تو نخورد، عوضش کن.'],
  [
    /(?:^| )(?:چند|چقدر|هر (?:روز|هفته|شب))/,
    'عدد ثابتی ندارد: با کم شروع کن، مثلاً روزی بیست تا سی دقیقه، و وقتی چند روز پشت سر هم شد کمی بیشترش کن.',
  ],
  [
    /(?:^| )(?:کی|فردا|امروز|امشب|جمعه|شنبه|صبح|شب|بعدش)(?: |$)/,
    'از همین امروز، سر ساعتی که هر روز بتوانی. در روزهای شلوغ کوتاهش کن، ولی حذفش نکن.',
  ],
  [
    /(?:^| )(?:خوبه|کافیه|بسه|کمه|مطم|واقعا|درسته|جدی)/,
    'برای بیشتر آدم‌ها بله. خودت هم ببین: یک هفته انجامش بده و بعد چند سؤال را بدون کتاب حل کن.',
  ],
  [
    /(?:^| )(?:یعنی|ینی|مثال|توضیح|بیشتر|چجوری|چطور|نفهمیدم)/,
    'ساده‌ترش این است: امروز فقط یک کار کوچک از همین‌ها را انجام بده، نه همه را. اگر جایی از حرفم روشن نیست، همان را بپرس.',
  ],
];

/** For whom the answer would be that before it; null where nothing fits. */
export const secondWord = ({ folded }: Question, before: string): string | null =>
  kindOf(before) === 'advice' && facts.has(wantedOf(before)!)
    ? noMore
    : (words.find(([asked]) => asked.test(folded))?.[1] ?? null);
