import { fold } from './spoken-text';

const SOUNDS = ['اع', 'تط', 'سصث', 'زذضظ', 'هح', 'قغ'];
/** Letters that sound the same become one. */
const heard = (word: string) =>
  [...word].map(letter => SOUNDS.find(sound => sound.includes(letter))?.[0] ?? letter).join('');

/** What questions are recognised by. */
const common = fold(
  'امروز فردا هفته برنامه امتحان امتحانم امتحانا امتحانام آزمون کنکور فرمول قانون معادله درسی بخونم شروع چقدر خوندم مطالعه تمرکز ' +
    'تمرکزم اشتباه اشتباهام کارت مرور هدفم ساعت جلسه انگیزه حوصله استرس خسته تقویم ریزی ریاضی فیزیک شیمی زیست ادبیات ' +
    'عربی انگلیسی سلام ممنون مرسی نیوتن جنبشی پتانسیل فیثاغورس آووگادرو فتوسنتز',
).split(' ');

/** Whether two swapped letters, one more or one less, or others of the same sound make a word of the other. */
function isSlipOf(typed: string, word: string): boolean {
  let i = 0;
  while (i < typed.length && typed[i] === word[i]) i++;
  const [rest, other] = [typed.slice(i), word.slice(i)];
  if (!i) return false; // "نخوندم" is no slip of "خوندم"
  if (rest === 'ش' && !other) return false; // "خوندمش" speaks of something
  return (
    rest === other ||
    rest.slice(1) === other ||
    rest === other.slice(1) ||
    (rest[0] === other[1] && rest[1] === other[0] && rest.slice(2) === other.slice(2))
  );
}

/** Shorter words are too much like each other. */
const SHORTEST = 4;
const longer = common.filter(word => word.length >= SHORTEST).map(word => ({ word, sound: heard(word) }));

/** A folded text with common words in place of those that look like typing errors of them. */
export const withoutTypingErrors = (folded: string) =>
  folded.replace(/\p{L}+/gu, typed => {
    if (typed.length < SHORTEST || common.includes(typed)) return typed;
    const sound = heard(typed);
    return longer.find(word => isSlipOf(sound, word.sound))?.word ?? typed;
  });
