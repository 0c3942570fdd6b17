/** What the parts of a question are called, and may be written in Latin letters. */
const known =
  'امروز دیروز فردا این هفته پیش ماه سال چقدر چند ساعت روز خوندم برنامه تست امتحان کنکور اول تا حالا کدوم بیشتر ' +
  'فرمول محیط مساحت شیمی فیزیک ریاضی زیست زبان عربی ادبیات دینی هندسه حسابان علوم تاریخ فلسفه اقتصاد جغرافیا هفتگی ' +
  'سرعت شتاب چگالی دلتا حجم مثلث مستطیل مربع اتحاد';

const sounds: Record<string, string> = {
  ...{
    ب: 'b',
    پ: 'p',
    ت: 't',
    ط: 't',
    س: 's',
    ص: 's',
    ث: 's',
    ج: 'j',
    چ: 'C',
    ح: 'h',
    خ: 'K',
    د: 'd',
    ر: 'r',
  },
  ...{
    ز: 'z',
    ذ: 'z',
    ض: 'z',
    ظ: 'z',
    ژ: 'Z',
    ش: 'S',
    غ: 'G',
    ق: 'G',
    ف: 'f',
    ک: 'k',
    گ: 'g',
    ل: 'l',
    م: 'm',
  },
  ...{ ن: 'n', ه: 'h' },
  ...Object.fromEntries([...'0123456789'].map(digit => [digit, digit])),
};
const twoLetters: Record<string, string> = { kh: 'K', sh: 'S', ch: 'C', zh: 'Z', gh: 'G', x: 'K', q: 'G' };

/** Vowels are written in one alphabet and not in the other, so that only consonants tell words apart. */
export const consonants = (word: string) =>
  (/[a-z]/.test(word)
    ? word.replace(/kh|sh|ch|zh|gh|x|q/g, pair => twoLetters[pair]!).replace(/(?<=[aeiou])h$|[aeiouvwy]/g, '')
    : [...word.replace(/ه$/, '')].map(letter => sounds[letter] ?? '').join('')
  ).replace(/(.)\1+/g, '$1');

const persian = new Map(known.split(' ').map(word => [consonants(word), word]));

/** Persian words in Latin letters, as in "khodam", come back in their own where they are known; "dna" is none. */
export const fromLatinLetters = (text: string) =>
  text.replace(/(?<![a-z])(?!dna(?![a-z]))[a-z]+/g, word => {
    const stem = word.replace(/(?:a?m|o)$/, ''); // "riazim" is my mathematics
    return (
      persian.get(consonants(word)) ?? (stem.length > 3 ? persian.get(consonants(stem)) : undefined) ?? word
    );
  });
