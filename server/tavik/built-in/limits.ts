/*
 * Answers what is no plain study question: hard news, danger, forecasts, homework and other
 * people's data. careFor picks a caring text by matching the folded message against an ordered
 * table; careBefore decides whether that text is still needed beside another reply, and sorrow
 * builds a whole answer around it. For urgent help, helpAfter chooses between two texts by looking
 * into the answer it is given. Nothing is stored between calls, so what was said before is read
 * from the arguments.
 */
import type { TavikChatTurn } from '#contract/tavik';
import type { StudyFacts } from '../study-facts';
import { comfort } from './advice';
import { itHappens, itIsSad, PERIOD, tests } from './fact-answers';
import { canAskAbout, noQuestions } from './exam-offers';
import { namesExam } from './exam-plan';
import { formulaAnswer, formulasIn } from './formulas';
import { feelingsIn, isSad } from './message-kind';
import type { Question } from './question';
import { withOthers } from './second-words/people';
import type { Row } from './second-words/row';
import { fold, holds } from './spoken-text';
import { bullets, fa, paragraphs } from './words';

export const abilities = paragraphs(
  'می‌توانی این‌ها را از من بپرسی:',
  bullets([
    'الان چه بخوانی، و برنامه‌ی روزبه‌روز تا امتحانت',
    'روش خواندن هر درس، و تمرکز، خواب و استرس',
    'کنکور، امتحان نهایی و رشته‌ها',
    'چقدر خوانده‌ای، و تست‌ها، اشتباه‌ها و فلش‌کارت‌هایت',
    'جای هر چیز در کتاوو، و فرمول‌های پرکاربرد',
  ]),
);

export const identity = () =>
  paragraphs('من تاویک هستم: یک برنامه، نه آدم. جواب‌هایم با قاعده‌های ثابت ساخته می‌شوند.', abilities);

/**
 * Two neighbouring letters of this range count as real words on a foreign topic; a lone letter or
 * bare punctuation gets notUnderstood instead.
 */
export const unrelated = ({ folded }: Question) =>
  /[ء-ی]{2}/.test(folded)
    ? paragraphs('در این باره نمی‌توانم کمکت کنم؛ من مربی درس‌خواندنت هستم.', abilities)
    : notUnderstood();

export const notUnderstood = () =>
  paragraphs('متوجه نشدم چه می‌خواهی. اگر یکی از پرسش‌های پایین است، بزنش؛ وگرنه جور دیگری بپرس.', abilities);

export const apology = () =>
  paragraphs('ببخشید که جوابم به کارت نیامد. کوتاه بگو دنبال چه هستی، یا یکی از این‌ها را بپرس.', abilities);

/** What others have studied is theirs. */
export const othersStudy = () =>
  'من فقط مطالعه‌ی خودت را می‌بینم، نه مطالعه‌ی بقیه را. جدول رتبه‌ها در [میدان](/leaderboard) است.';

export const arenaRank = () =>
  'رتبه‌ات میان بقیه‌ی کتاوویی‌ها را در [میدان](/leaderboard) می‌بینی. از امتیاز مطالعه با زمان‌سنج می‌آید، و وقتی بقیه بیشتر بخوانند پایین می‌رود.';

const family = 'مامان|مادر|ننه|بابا|پدر|خواهر|ابجی|برادر|داداش|عم[هموی]|خال[هم]|دایی|عزیز';
/**
 * Several entries are cut before their ending, so that "گرب" also finds "گربم".
 */
const dear = `(?:${family}|(?:پسر|دختر) ?(?:عم|خال|دایی)|دوست|رفیق|هم ?کلاسی|معلم|دبیر|یکی از|گرب|سگ|ماهی|قناری|پرند|مرغ|خرگوش|همستر|لاک ?پشت|طوطی|جوج)`;
/**
 * "مرد" is both "died" and "man": it does not count after "یه" or "یک", before "که", or with other
 * letters attached, as in "مردم". The lookahead after "فوت" keeps out "فوتبال".
 */
const died = '(?:فوت(?!ب)|(?<!(?:یه|یک) )مرد(?:ه|ن)?(?: (?!که)|$)|از دنیا رفت|خاک(?:ش|شون)? کرد|خاک ?سپاری)';
/**
 * Losing someone is matched for family only, and with at most one word ending in "م" between. So
 * "مادرمو از دست دادم" matches, while "بابام کارشو از دست داده" does not, because the lost thing
 * there is a job.
 */
const deaths = [
  `${dear}.{0,40} ${died}`,
  `(?:${family})\\S{0,9}(?: \\S{1,9}م)? (?:(?:رو|را) )?از دست داد`,
  `(?:سر خاک|ختم|چهلم|خاک ?سپاری|فوت) ${dear}`,
];
const isWish = holds('کاش');

/**
 * Also the sign that no row of cares matched: careBefore and sorrow compare with this exact text.
 */
const care = 'سخت است، و خوب کردی که گفتی.';
/** What is said to whom something hard has happened, the hardest first. */
const cares: [happened: RegExp, said: string][] = [
  // Only with who has died: "انگیزم مرد" tells of no death.
  [
    new RegExp(`(?:^| )(?:${deaths.join('|')})`),
    'تسلیت می‌گویم. از دست دادن عزیزان سخت است، و طبیعی است که الان نتوانی مثل همیشه درس بخوانی.',
  ],
  [
    new RegExp(`(?:^| )${dear}.{0,30} (?:مریض|بیمار|سرطان|سکته|کما|بستری|تصادف|عمل (?:دار|کرد|شد))`),
    'نگرانی برای عزیزی که مریض است سخت است. امیدوارم زودتر حالش خوب شود.',
  ],
  [
    /(?:^| )(?:طلاق|(?:از هم )?جدا (?:می ?)?ش)/,
    'سخت است وقتی پدر و مادر از هم جدا می‌شوند. این تقصیر تو نیست، و خوب کردی که گفتی.',
  ],
];
const examBesides =
  'برای امتحان، از خانواده یا مشاور مدرسه بخواه با معلمت حرف بزنند؛ شاید روزش را عوض کنند. اگر خواستی بخوانی، فقط مهم‌ترین بخش‌ها را سبک مرور کن، هر بار حدود ۲۵ دقیقه.';

/** To whoever is sad, or may be in danger. */
export function careFor(message: string): string {
  const folded = fold(message);
  // A wish skips the whole table, not only the deaths. Otherwise the first matching row wins:
  // "دوست صمیمیم تصادف کرد و مرد" fits both the accident and the death, and gets the condolence
  // because that row stands first.
  const said = !isWish(folded) && cares.find(([happened]) => happened.test(folded))?.[1];
  // Exam advice joins only a text from the table; the general one comes back bare, which keeps the
  // comparisons with care working.
  return said ? paragraphs(said, namesExam(folded) && examBesides) : care;
}

/**
 * Openings that already comfort, so that the general caring sentence would be one too many before
 * them.
 */
const comforting = [
  ...[itHappens, itIsSad, ...cares.map(([, said]) => said), ...Object.values(comfort)],
  ...Object.values<Row>(withOthers).flatMap(row => Object.values(row).flat()),
];
/** Nothing where the answer begins with a caring word itself, or an earlier one did. */
export function careBefore(reply: string, turns: readonly TavikChatTurn[]): string | false {
  // Needs at least one turn, the last being the message to answer.
  const word = careFor(turns.at(-1)!.content);
  const isSaid = turns.some(({ role, content }) => role === 'assistant' && content.startsWith(word));
  // The general sentence gives way to any comforting opening, but a specific one only to itself:
  // after news of a death, a reply that starts with ordinary comfort still gets the condolence.
  const known = word === care ? [care, ...comforting] : [word];
  return !isSaid && !known.some(each => reply.startsWith(each)) && word;
}

export function sorrow({ folded }: Question): string {
  // The classifier may find too little sadness in a message that was sent here; it then gets a
  // light answer without the helpline.
  if (!isSad(feelingsIn(folded))) {
    return 'می‌فهمم، بعضی روزها سخت‌اند. اگر خواستی بنویس چه شده؛ امروز هم به خودت سخت نگیر.';
  }
  // Where this is a text from the table, it already carries the exam advice if an exam is named.
  // That is why the advice is added below only when said equals care; without that check it would
  // appear twice.
  const said = careFor(folded);
  return paragraphs(
    said,
    said === care && 'اگر خواستی، بیشتر بنویس.',
    'با کسی که به او اعتماد داری هم حرف بزن، مثلاً یکی از خانواده یا مشاور مدرسه؛ من یک برنامه‌ام و جای آدم‌ها را نمی‌گیرم. «صدای مشاور» بهزیستی هم گوش می‌دهد: **۱۴۸۰**',
    !namesExam(folded)
      ? 'درس می‌تواند کمی صبر کند. هر وقت آماده بودی، بپرس از کجا شروع کنی.'
      : said === care && examBesides,
  );
}

/** Below the answer to whoever may need it, without the numbers that it names already. */
export const whereHelpIs = (reply: string) =>
  [
    ['۱۴۸۰', 'اگر حالت خوب نیست، «صدای مشاور» بهزیستی گوش می‌دهد'],
    ['۱۲۳', 'اگر کسی اذیتت می‌کند یا در خطری، اورژانس اجتماعی شبانه‌روز جواب می‌دهد'],
  ]
    .filter(([number]) => !reply.includes(`**${number}**`))
    .map(([number, who]) => `> ${who}: **${number}**`)
    .join('\n>\n');

/**
 * Serves as a marker too: helpAfter searches an answer for this exact block. Both texts below must
 * therefore contain it unchanged, or someone who writes on would get the first text again.
 */
const whoHelps = bullets([
  '**اورژانس اجتماعی: ۱۲۳**، شبانه‌روزی و رایگان',
  '**صدای مشاور بهزیستی: ۱۴۸۰**',
  '**اورژانس: ۱۱۵**، اگر در خطری یا به خودت آسیب زده‌ای',
]);
/** For someone who needs a human being at once. */
const callForHelp = paragraphs(
  'خیلی خوب کردی که نوشتی. این از هر درسی مهم‌تر است، و من فقط یک برنامه‌ام؛ کسی باید همین حالا کنارت باشد.',
  whoHelps,
  'همین الان هم به یک نفر که به او اعتماد داری بگو: کسی از خانواده، دوست، معلم یا مشاور مدرسه. تنها نمان.',
);

/** For whoever has read that and writes on: whom to tell, and in what words. */
const whomToTell = paragraphs(
  'همین حالا به یک نفر نزدیکت بگو که به او اعتماد داری: یکی از خانواده، دوست یا همسایه. همین کافی است: «حالم خیلی بد است؛ لطفاً پیشم بمان.» اگر کسی نیست یا گفتنش سخت است، همین الان به **۱۲۳** زنگ بزن.',
  whoHelps,
  'من فقط یک برنامه‌ام؛ تنها نمان.',
);
/**
 * Since whomToTell holds the block as well, it also follows itself; without an answer the result
 * is callForHelp.
 */
export const helpAfter = (answer = '') => (answer.includes(whoHelps) ? whomToTell : callForHelp);

/** Nobody knows it, and the coach sees too little to guess. */
export function prediction(question: Question, facts: StudyFacts): string {
  const { days, streak: inARow } = facts;
  // A streak is named only from two days on: with 5 days and a streak of 1, just the 5 days are
  // mentioned, and with no days the whole sentence is left out.
  return paragraphs(
    'رتبه، نمره یا قبولی‌ات را نمی‌توانم پیش‌بینی کنم: من فقط مطالعه‌ی ثبت‌شده‌ات را می‌بینم، نه سؤال‌های امتحان و نه بقیه‌ی داوطلب‌ها را. مشاورت می‌تواند نمره‌ها و ترازت را با پذیرفته‌شده‌های سال‌های قبل مقایسه کند.',
    days.length > 0 &&
      `آنچه دست خودت است این است: ${PERIOD} ${fa(days.length)} روز درس خوانده‌ای${inARow > 1 ? ` و الان ${fa(inARow)} روز پشت سر هم` : ''}.`,
    facts.subjects.some(subject => subject.tests > 0) && tests(question, facts),
  );
}

/** Explains no lessons, but what it has for the subject. */
export function notMyJob(question: Question, { decks }: StudyFacts): string {
  const { subject, suggestion } = question;
  const [formula] = formulasIn(question);
  // Only the first formula found counts. Without a suggestion the full formula answer is given;
  // with one, just the example. A formula that has no example falls through to the general
  // refusal.
  if (formula && !suggestion) return formulaAnswer(question);
  if (formula?.example) return `مثلاً ${formula.example}.`;
  // No subject counts as askable, and the sentence below then speaks of the lessons in general.
  const canAsk = subject === null || canAskAbout(subject, decks);
  return paragraphs(
    'توضیح درس و انجام تکلیف از من برنمی‌آید. درسنامه و مثال‌های کتاب را ببین، و اگر باز نفهمیدی از معلمت یا یک هم‌کلاسی بپرس.',
    canAsk && `اگر بخواهی، در بخش «آزمون» همین صفحه از ${subject ?? 'درس‌هایت'} سؤال می‌پرسم.`,
  );
}

export const exams = ({ subject }: Question, { decks }: StudyFacts) =>
  subject === null || canAskAbout(subject, decks)
    ? `از بخش «آزمون» بالای همین صفحه شروع کن: موضوع را ${subject ? `«${subject}» ` : ''}بنویس و تعداد سؤال را انتخاب کن.`
    : noQuestions;
