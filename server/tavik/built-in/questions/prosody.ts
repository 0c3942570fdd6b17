/*
 * Makes questions on Persian prosody by working out syllable lengths from Latin transcriptions.
 * scan turns the sounds of a word or foot into a list of short, long and overlong, and the
 * patterns build on it: one asks for the lengths of a word, one for the foot with given lengths
 * and one for the metre of a whole line. No lengths are stored by hand, so the transcription alone
 * decides what counts as right.
 */
import { shuffled } from '../../exam-question';
import { oneOf, type ProblemPattern } from './question-source';

const SHORT = 'کوتاه';
const LONG = 'بلند';
const OVERLONG = 'کشیده';
const lengths = [SHORT, LONG, OVERLONG];

/** Every syllable begins with one consonant. Long vowels are â, i and u. */
const syllable = /[^aeoâiu][aeoâiu][^aeoâiu]*(?![aeoâiu])/g;
/**
 * Each sound must be one character: the first is skipped as the opening consonant, the second is
 * the vowel and the rest are counted. The lookahead in syllable leaves a consonant before a vowel
 * to the next syllable, so ketâb splits into ke and tâb.
 */
const scan = (sounds: string) =>
  sounds.match(syllable)!.map(([, vowel, ...rest]) => {
    // A long vowel and each closing consonant add one: ke is 0, short; neš is 1, long; tâb and
    // raxt are 2, overlong.
    const weight = ('âiu'.includes(vowel!) ? 1 : 0) + rest.length;
    return lengths[Math.min(weight, 2)]!;
  });

/** With their sounds, in which ' stands for the catch before a vowel. */
const words = Object.entries({
  کتاب: 'ketâb',
  درخت: 'deraxt',
  بهار: 'bahâr',
  نگاه: 'negâh',
  نسیم: 'nasim',
  امید: "'omid",
  انار: "'anâr",
  پاییز: 'pâyiz',
  خورشید: 'xoršid',
  مهتاب: 'mahtâb',
  شبنم: 'šabnam',
  دریا: 'daryâ',
  مادر: 'mâdar',
  دوستی: 'dusti',
  ستاره: 'setâre',
  پرنده: 'parande',
  پنجره: 'panjere',
  مدرسه: 'madrese',
  برادر: 'barâdar',
  کبوتر: 'kabutar',
  توانا: 'tavânâ',
  قناری: 'qanâri',
  پروانه: 'parvâne',
  زندگی: 'zendegi',
  آرزو: "'ârezu",
  دانشمند: 'dânešmand',
});

const feet = {
  فعولن: "fa'ulon",
  فاعلن: "fâ'elon",
  فاعلاتن: "fâ'elâton",
  مفاعیلن: "mafâ'ilon",
  مستفعلن: "mostaf'elon",
  مفتعلن: "mofta'elon",
  فَعِلاتن: "fa'elâton",
  مفاعلن: "mafâ'elon",
  فَعَل: "fa'al",
  فَعِلُن: "fa'elon",
};
/**
 * Leaves out fa'al, which has two syllables. The feet that stay all differ in their lengths, which
 * the question on feet needs because it offers the others as wrong.
 */
const wholeFeet = Object.entries(feet).filter(([, sounds]) => scan(sounds).length > 2);

/**
 * Each part must be a key of feet, as the cast at the lookup hides a misspelling from the type
 * check. No two metres may scan alike, or a question would have two right choices.
 */
const metres = [
  'فعولن فعولن فعولن فَعَل',
  'فعولن فعولن فعولن فعولن',
  'مفاعیلن مفاعیلن فعولن',
  'مفاعیلن مفاعیلن مفاعیلن مفاعیلن',
  'فاعلاتن فاعلاتن فاعلن',
  'فاعلاتن فاعلاتن فاعلاتن فاعلن',
  'مستفعلن مستفعلن مستفعلن مستفعلن',
  'مفتعلن مفتعلن فاعلن',
  'فَعِلاتن فَعِلاتن فَعِلاتن فَعِلُن',
  'مفاعلن فَعِلاتن مفاعلن فَعِلُن',
];
/** Read from the right, also where two Latin letters meet. */
const signs = (scanned: string[]) =>
  `\u2067${scanned.map(length => (length === SHORT ? '\u200FU\u200F' : '–')).join(' ')}\u2069`;

const inWords = (scanned: string[]) => scanned.join('، ');
/** With another length in just one place. */
const nearly = (scanned: string[]) =>
  scanned.flatMap((length, place) =>
    lengths.filter(other => other !== length).map(other => inWords(scanned.with(place, other))),
  );

const topics = ['عروض', 'وزن شعر', 'هجا', 'تقطیع'];

export const prosody: ProblemPattern[] = [
  {
    topics,
    make() {
      const [word, sounds] = oneOf(words);
      const scanned = scan(sounds);
      // The explanation has words for two and three syllables only, so words must stay within
      // that.
      const parts = sounds.match(syllable)!.length;
      return {
        text: `هجاهای واژه‌ی «${word}» به‌ترتیب کدام‌اند؟`,
        answer: inWords(scanned),
        wrong: shuffled(nearly(scanned)),
        explanation: `این واژه ${['', '', 'دو', 'سه'][parts]!} هجا دارد. صامت و مصوت کوتاه، هجای کوتاه است؛ با یک صامت دیگر یا با مصوت بلند، بلند؛ و با هر چه بیشتر از آن، کشیده.`,
      };
    },
  },
  {
    topics,
    make() {
      const [name, sounds] = oneOf(wholeFeet);
      const others = wholeFeet.filter(([other]) => other !== name);
      return {
        text: `کدام رکن از این هجاها ساخته شده است: ${inWords(scan(sounds))}؟`,
        answer: name,
        wrong: shuffled(others).map(([other]) => other),
        explanation: `هجاهای «${name}» همین‌هاست. رکن‌های دیگر یا تعداد هجای دیگری دارند یا ترتیب دیگری.`,
      };
    },
  },
  {
    topics,
    make() {
      const metre = oneOf(metres);
      const scanned = metre.split(' ').flatMap(foot => scan(feet[foot as keyof typeof feet]));
      return {
        text: `هجاهای مصراعی از راست به چپ چنین است: ${signs(scanned)} (${signs([SHORT])} کوتاه و ${signs([LONG])} بلند). وزن آن کدام است؟`,
        answer: metre,
        wrong: shuffled(metres.filter(other => other !== metre)),
        explanation: `هجاها را رکن به رکن جدا کن: ${metre
          .split(' ')
          .map(foot => `${foot} ${signs(scan(feet[foot as keyof typeof feet]))}`)
          .join('، ')}.`,
      };
    },
  },
];
