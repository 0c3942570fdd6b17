import { formulaSheet, type FormulaEntry, type Subject } from '#contract/rules/formula-sheet';
import type { Question } from './question';
import { fold, nameIn } from './spoken-text';
import { formulaTex } from './formula-tex';
import { bullets, paragraphs } from './words';

/** What else the formulas of the sheet are asked for by. */
export const otherNames: Record<string, string[]> = {
  'قضیه فیثاغورس': ['فیثاغورث', 'فیثاغورس', 'وتر مثلث'],
  تبعیضگر: ['دلتا', 'دلتای معادله', 'مبین معادله'],
  'فرمول درجه دو': ['معادله درجه دو', 'معادله درجه دوم', 'معادله درجه ۲', 'ریشه معادله'],
  'مجموع تصاعد حسابی': ['تصاعد حسابی', 'دنباله حسابی', 'جمع دنباله'],
  'قانون دوم نیوتن': ['قانون نیوتن', 'نیوتن دوم', 'رابطه نیرو و شتاب'],
  'انرژی پتانسیل': ['پتانسیل گرانشی'],
  'گاز ایده‌آل': ['گاز کامل', 'گازهای ایده‌آل'],
  'غلظت مولار': ['مولاریته', 'غلظت مولی'],
  pH: ['پی‌اچ'],
  'عدد آووگادرو': ['آووگادرو', 'آوگادرو'],
  فتوسنتز: ['فوتوسنتز'],
  'تنفس سلولی': ['تنفس یاخته‌ای', 'تنفس هوازی'],
};

const names = formulaSheet.map(entry => ({
  entry,
  finders: [entry.name, ...(otherNames[entry.name] ?? [])].map(nameIn),
}));

/** The name of the formula that a short question asks for after another one: "محیط دایره", then "مساحتش" */
export function formulaGoingOn(earlier: string, folded: string): string | undefined {
  const isIn = (text: string) => (word: string) => nameIn(word)(text) !== undefined;
  return formulaSheet.find(({ name }) => {
    const words = fold(name).split(' ');
    return (
      words.some(isIn(folded)) && words.every(isIn(`${earlier} ${folded}`)) && !words.every(isIn(earlier))
    );
  })?.name;
}

/** What may follow the name of a formula. Any other word asks for another one: "انرژی پتانسیل خازن" */
const mayFollow =
  /^(?: (?:چی\S*|چه|رو|را|و|یا|از|در|تو|برا\S*|واس\S*|بگو|بگی\S*|بنویس\S*|بده|بدی|کن|کو|کدوم\S*|لطفا|میخوام|می|یادم|یاد|چند\S*|هست|است|داری|بلدی|کجا\S*|چطور\S*|چجوری|معنی|یعنی|رابطه|فرمول\S*)(?: |$)|$)/;

/** "مساحت دایره به شعاع ۳" names a quantity of the formula itself. */
const givesQuantity = ({ desc }: FormulaEntry, rest: string) => {
  const next = /^ (?:ای )?(?:که|با|به) (\S{3,})/.exec(rest)?.[1];
  return (
    next !== undefined &&
    fold(desc)
      .split(' ')
      .some(word => word.length > 2 && next.startsWith(word))
  );
};

function isAsked(entry: FormulaEntry, find: ReturnType<typeof nameIn>, folded: string): boolean {
  const place = find(folded);
  const rest = folded.slice(place?.to);
  return place !== undefined && (mayFollow.test(rest) || givesQuantity(entry, rest));
}

export const formulasIn = ({ folded }: Pick<Question, 'folded'>): FormulaEntry[] =>
  names.flatMap(({ entry, finders }) => (finders.some(find => isAsked(entry, find, folded)) ? [entry] : []));

/** What comes before the thing whose formula is sought. */
const before =
  /^.*(?:^| )(?:فرمول|قانون|قضیه|رابطه)\S*(?= \S)|(?<![^ ])(?:مجموع|عدد|اول|دوم|سوم|یک|دو|سه|این|اون)(?![^ ])/g;

/** Formulas of the same thing whose names share most with the question: for "مساحت لوزی" other areas */
function formulasNear(asked: string): FormulaEntry[] {
  const thing = asked.split(' ')[0]!;
  const fits = formulaSheet.map(entry => {
    const words = fold(entry.name)
      .split(' ')
      .filter(word => word.length > 2);
    const isOfThing = words.some(word => nameIn(word)(thing));
    return { entry, fit: isOfThing ? words.filter(word => nameIn(word)(asked)).length : 0 };
  });
  const best = Math.max(1, ...fits.map(({ fit }) => fit));
  return fits.filter(({ fit }) => fit === best).map(({ entry }) => entry);
}

/** What each subject of the sheet is called, first as in the list of subjects. */
const sheetSubjects: { subject: Subject; names: string[] }[] = [
  { subject: 'math', names: ['ریاضی', 'ریاضیات'] },
  { subject: 'phys', names: ['فیزیک'] },
  { subject: 'chem', names: ['شیمی'] },
  { subject: 'bio', names: ['زیست‌شناسی', 'زیست'] },
];

const sheet = bullets(
  sheetSubjects.map(({ subject, names: [name] }) => {
    const entries = formulaSheet.filter(({ cat }) => cat === subject);
    return `**${name}:** ${entries.map(entry => entry.name).join('، ')}`;
  }),
);

/**
 * What the letters of a formula mean. Each stands for itself, or Latin letters would swap their places, and the first
 * word is a Persian one, or the line would run from the left.
 */
export const legend = (description: string) =>
  (/^[a-z]/i.test(description) ? 'نمادها: ' : '') +
  description
    .split('، ')
    .map(part => `\u2067${part}\u2069`)
    .join('، ');

const write = (formulas: readonly FormulaEntry[]) =>
  formulas
    .slice(0, 4)
    .map(({ name, desc }) => paragraphs(`**${name}**`, `$$${formulaTex[name]}$$`, legend(desc)));

export function formulaAnswer(question: Question): string {
  const found = formulasIn(question);
  if (found.length) return paragraphs(...write(found));
  if (/فرمول (?:ها?ی?ی? )?بلد/.test(question.folded)) return paragraphs('این فرمول‌ها را بلدم:', sheet);
  const asked = question.folded.replace(before, '').trim();
  const near = formulasNear(asked);
  // "فرمول توان" says enough, but "محیطش" is that of something else.
  const isNamed = mayFollow.test(asked.replace(/^\S*[^\sش]/, ''));
  if (near.length) return paragraphs(!isNamed && 'این فرمول را ندارم. نزدیک‌ترین‌هایش:', ...write(near));
  return paragraphs('این فرمول را ندارم. این‌ها را می‌توانم بنویسم:', sheet);
}
