import { formulaSheet, type FormulaEntry } from '#contract/rules/formula-sheet';
import { fold, type Question } from './question';
import { formulaTex } from './formula-tex';
import { bullets, paragraphs } from './words';

/** What else the formulas of the sheet are asked for by. */
const otherNames: Record<string, string[]> = {
  'قضیه فیثاغورس': ['فیثاغورث', 'فیثاغورس', 'وتر مثلث'],
  تبعیضگر: ['دلتای معادله', 'مبین معادله'],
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
  words: [entry.name, ...(otherNames[entry.name] ?? [])].map(fold),
}));

export const formulasIn = ({ folded }: Question): FormulaEntry[] =>
  names.filter(({ words }) => words.some(word => folded.includes(word))).map(({ entry }) => entry);

/** What the letters of a formula mean. Each stands for itself, or Latin letters would swap their places. */
export const legend = (description: string) =>
  description
    .split('، ')
    .map(part => `\u2067${part}\u2069`)
    .join('، ');

export function formulaAnswer(question: Question): string {
  const found = formulasIn(question);
  if (found.length) {
    return paragraphs(
      ...found
        .slice(0, 4)
        .map(({ name, desc }) => paragraphs(`**${name}**`, `$$${formulaTex[name]}$$`, legend(desc))),
    );
  }
  return paragraphs(
    'این فرمول را ندارم. این‌ها را می‌توانم بنویسم:',
    bullets(formulaSheet.map(({ name }) => name)),
  );
}
