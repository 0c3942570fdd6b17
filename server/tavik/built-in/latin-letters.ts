/** What may be written in Latin letters and has to be understood all the same. */
const known =
  'خودم خودمو خودکشی خودزنی میخوام نمیخوام دلم میخواد نمیخواد بمیرم میمیرم بکشم میکشم مردن مرگ مردم خنده از ' +
  'زندگی زندگیم زنده باشم بمونم خسته خستگی دارم سیر سیرم متنفرم بیزارم تموم تمومش پایان کنم بدم شدم شم کاش نبودم نباشم همه بهتره ' +
  'دیگه قرص خوردم بخورم مشت رگمو تیغ دستمو آسیب میزنم بابام مامانم داداشم منو میزنه کتک کتکم خلاص راحت برای همیشه ' +
  'پنجره پرت بپرم بخوابم بیدار نشم دنیا به درس فصل شیمی فیزیک ریاضی زیست کنکور امتحان ' +
  'امروز دیروز این هفته پیش ماه چقدر چند ساعت روز خوندم مطالعه کردم از کجا شروع چی برنامه تست زدم ' +
  'سلام خوبی چطوری مرسی اول سال تا حالا کدوم بیشتر نمره امتحانم چند شد فرمول محیط مساحت ازم بگیر بپرس چقد این‌هفته زبان عربی ادبیات';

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

/** Persian words in Latin letters, as in "khodam", come back in their own where they are known. */
export const fromLatinLetters = (text: string) =>
  text.replace(/[a-z]+/g, word => persian.get(consonants(word)) ?? word);
