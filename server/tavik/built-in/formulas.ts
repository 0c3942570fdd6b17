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

/** What may follow the name of a formula. Any other word asks for another one: "انرژی پتانسیل خازن" */
const mayFollow =
  /^(?: (?:چی\S*|چه|رو|را|و|یا|با|از|در|تو|برا\S*|واس\S*|بگو|بگی\S*|بنویس\S*|بده|بدی|کن|کو|کدوم\S*|لطفا|میخوام|می|یادم|یاد|چند\S*|هست|است|داری|بلدی|کجا\S*|چطور\S*|چجوری|معنی|یعنی|رابطه|فرمول\S*)(?: |$)|$)/;

function isAsked(find: ReturnType<typeof nameIn>, folded: string): boolean {
  const place = find(folded);
  return place !== undefined && mayFollow.test(folded.slice(place.to));
}

export const formulasIn = ({ folded }: Pick<Question, 'folded'>): FormulaEntry[] =>
  names.filter(({ finders }) => finders.some(find => isAsked(find, folded))).map(({ entry }) => entry);

/** Too many questions hold these words of a formula's name. */
const common = new Set(['فرمول', 'قانون', 'دو', 'دوم', 'عدد', 'مجموع'].map(fold));

/** Formulas whose names share a word with the question. */
function formulasNear({ folded }: Question): FormulaEntry[] {
  const isShared = (word: string) => word.length > 2 && !common.has(word) && nameIn(word)(folded);
  return formulaSheet.filter(({ name }) => fold(name).split(' ').some(isShared));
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
  const near = formulasNear(question);
  if (near.length) return paragraphs('این فرمول را ندارم. نزدیک‌ترین‌هایش:', ...write(near));
  return paragraphs('این فرمول را ندارم. این‌ها را می‌توانم بنویسم:', sheet);
}
