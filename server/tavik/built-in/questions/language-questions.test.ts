/*
 * Drafts verb and prosody questions many times over and judges each choice by rules kept apart
 * from the question code. A Check decides from the visible text alone whether a choice is right,
 * and check demands that the marked answer, and no other choice, passes. Checks are paired with
 * patterns by position, so reordering arabicVerbs, englishVerbs or prosody means changing the
 * matching entry here.
 */
import { expect, test } from 'vitest';
import { arabicVerbs } from './arabic-verbs';
import { englishVerbs } from './english-verbs';
import { prosody } from './prosody';
import { draftProblem, type ProblemPattern } from './question-source';

/**
 * The drafts are random, so a higher RUNS covers more combinations. A value that is not a number
 * becomes NaN, and the loop in check then does not run at all.
 */
const RUNS = Number(process.env['RUNS'] ?? 200);
/**
 * Strips the invisible direction marks, which would otherwise break the anchored patterns and
 * exact comparisons below. The zero-width non-joiner stays, because the Persian checks match on
 * it.
 */
const plain = (text: string) => text.replace(/[\u2066-\u2069\u200f]/g, '');

type Check = (text: string, choice: string) => boolean;

/** Each kind of question has one right choice, as a table written by hand or another rule says. */
function check(pattern: ProblemPattern, isRight: Check) {
  for (let run = 0; run < RUNS; run++) {
    const { text, answer, wrong } = draftProblem(pattern);
    expect(new Set([answer, ...wrong]).size, text).toBe(4);
    // Filtering all four choices catches both kinds of mistake: an answer that breaks the rule and
    // a wrong choice that also satisfies it.
    const right = [answer, ...wrong].filter(choice => isRight(plain(text), plain(choice)));
    expect(right, text).toEqual([answer]);
  }
}

/**
 * The order is shared with pastForms and presentForms: a pronoun's index here selects its form
 * there.
 */
const pronouns = 'هُوَ هِيَ هُمْ هُنَّ أَنْتَ أَنْتِ أَنْتُمْ أَنْتُنَّ أَنَا نَحْنُ'.split(' ');
/** Forms of فعل for the pronouns, with * for the vowel that each verb has of its own. */
const pastForms = 'فَع*لَ فَع*لَتْ فَع*لُوا فَع*لْنَ فَع*لْتَ فَع*لْتِ فَع*لْتُمْ فَع*لْتُنَّ فَع*لْتُ فَع*لْنا'.split(' ');
const presentForms = 'يَفْع*لُ تَفْع*لُ يَفْع*لُونَ يَفْع*لْنَ تَفْع*لُ تَفْع*لِينَ تَفْع*لُونَ تَفْع*لْنَ أَفْع*لُ نَفْع*لُ'.split(' ');
const isForm =
  (forms: string[], he: RegExp): Check =>
  (text, choice) => {
    const [, one, two, vowel, three] = he.exec(text)!;
    const [, pronoun] = /ضمیر «(.+?)»/.exec(text)!;
    const letters: Record<string, string> = { ف: one!, ع: two!, '*': vowel!, ل: three! };
    // One pass over the template keeps inserted root letters from being replaced again. For kataba
    // and the pronoun "we", the template yields katabnā.
    return choice === forms[pronouns.indexOf(pronoun!)]!.replace(/[فع*ل]/g, letter => letters[letter]!);
  };

/**
 * Verbs alternate with their nouns, both without vowel signs. Each line but the last must end in a
 * space, or two words would merge and shift the pairs after them.
 */
const nounsOfVerbs = new Map(
  (
    'أخرج إخراج أرسل إرسال أنزل إنزال أكرم إكرام علم تعليم درس تدريس قدم تقديم شجع تشجيع ' +
    'شاهد مشاهدة سافر مسافرة ساعد مساعدة حافظ محافظة تعلم تعلم تكلم تكلم تخرج تخرج تقدم تقدم ' +
    'تعارف تعارف تعامل تعامل تشارك تشارك تفاهم تفاهم اكتسب اكتساب اجتمع اجتماع اشترك اشتراك احترم احترام ' +
    'انكسر انكسار انقلب انقلاب انفتح انفتاح انقطع انقطاع استخدم استخدام استخرج استخراج استغفر استغفار استقبل استقبال'
  )
    .match(/\S+ \S+/g)!
    .map(pair => pair.split(' ') as [string, string]),
);
const unvocalised = (text: string) => text.replace(/[\u064E-\u0652]/g, '');
const quoted = (text: string) => /«(.+?)»/.exec(text)![1]!;

const arabicChecks: Check[] = [
  isForm(pastForms, /«(.)َ(.)(.)(.)َ»/),
  isForm(presentForms, /«يَ(.)ْ(.)(.)(.)ُ»/),
  (text, choice) => {
    const present = quoted(text);
    // Builds the imperative from the present: the prefix and its vowel go, a final u becomes a
    // sukun, and -īna and -ūna lose their n. So taktubu leaves "ktub", and the vowel at index 5,
    // that of the middle root letter, decides between a leading u and i: uktub, but ijlis.
    const order = present.slice(2).replace(/ُ$/, 'ْ').replace(/ِينَ$/, 'ِي').replace(/ُونَ$/, 'ُوا');
    return choice === (present.charAt(5) === 'ُ' ? 'اُ' : 'اِ') + order;
  },
  (text, choice) => nounsOfVerbs.get(unvocalised(quoted(text))) === unvocalised(choice),
  (text, choice) =>
    (text.startsWith('اسم فاعل') ? /^.ا..$/ : /^م..و.$/).test(unvocalised(choice)) &&
    unvocalised(choice).replace(/^م(?=..و)|[او]/g, '') === quoted(text).replaceAll(' ', ''),
  (text, choice) => {
    const isPast = /(?:نوشت|رفت|نشست|زد|شنید|نوشید|فهمید|خندید)$/.test(choice);
    const arabic = quoted(text);
    // Two of the Persian verbs begin with the letter of negation themselves, so their positive
    // past must be excluded by its stem.
    if (arabic.startsWith('لَمْ')) return isPast && /^ن(?!می‌)/.test(choice) && !/^(?:نوش|نشس)/.test(choice);
    if (arabic.startsWith('لا')) return choice.startsWith('نمی‌') && !isPast;
    if (arabic.startsWith('كانَ')) return choice.startsWith('می‌') && isPast;
    // The Persian future is built on the past stem, hence isPast has to be true here as well.
    if (arabic.startsWith('سَ')) return choice.startsWith('خواهد ') && isPast;
    return choice.startsWith('می‌') && !isPast;
  },
];

// Places count from 1 for the test names. A new pattern needs a check at the same place, or the
// call to isRight fails.
test.each(arabicVerbs.map((pattern, place) => [place + 1, pattern] as const))(
  'Arabic verbs, kind %i',
  (place, pattern) => check(pattern, arabicChecks[place - 1]!),
);

/**
 * Requiring two letters before -ing keeps "sing" from passing as an -ing form, while "singing"
 * still does.
 */
const signals: [RegExp, RegExp][] = [
  [/every/, /^(?!\w{2,}ing$)\w+$/],
  [/right now|at the moment/, /^(?:am|is|are) \w{2,}ing$/],
  [/yesterday|last night|ago/, /^(?:wrote|drank|ate|took|sang|drew|\w+ed)$/],
  [/when/, /^(?:was|were) \w{2,}ing$/],
  [/since/, /^(?:has|have) \w+$/],
  [/tomorrow|next week/, /^will (?!\w{2,}ing$)\w+$/],
];

test('English tenses fit the time that the sentence names, and the person', () =>
  check(englishVerbs[2]!, (text, choice) => {
    const isOne = /^(?:Sara|My brother|Her father) /.test(text);
    const isOfOne = /^(?:is|was|has) |^\w+s$/.test(choice);
    // Forms that do not change with the person. Without this, "Sara wrote" would fail for lacking
    // a singular ending.
    const fitsAll = /^(?:will .*|wrote|drank|ate|took|sang|drew|\w+ed)$/.test(choice);
    const isOfI = /^(?:am|was|have) |^\w+$/.test(choice);
    // "I" needs a rule of its own, as it shares "was" with the singular and "have" with the
    // plural.
    const fits = fitsAll || (text.startsWith('I ') ? isOfI && !/^\w+s$/.test(choice) : isOne === isOfOne);
    return fits && signals.find(([signal]) => signal.test(text))![1].test(choice);
  }));

/** Short, long and overlong. */
const scans: Record<string, string> = {
  ...{ کتاب: 'U=', درخت: 'U=', بهار: 'U=', نگاه: 'U=', نسیم: 'U=', امید: 'U=', انار: 'U=', پاییز: '-=' },
  ...{ خورشید: '-=', مهتاب: '-=', شبنم: '--', دریا: '--', مادر: '--', دوستی: '=-', ستاره: 'U-U' },
  ...{ پرنده: 'U-U', پنجره: '-UU', مدرسه: '-UU', برادر: 'U--', کبوتر: 'U--', توانا: 'U--', قناری: 'U--' },
  ...{ پروانه: '--U', زندگی: '-U-', آرزو: '-U-', دانشمند: '--=' },
  ...{ فعولن: 'U--', فاعلن: '-U-', فاعلاتن: '-U--', مفاعیلن: 'U---', مستفعلن: '--U-', مفتعلن: '-UU-' },
  ...{ فَعِلاتن: 'UU--', مفاعلن: 'U-U-', فَعَل: 'U-', فَعِلُن: 'UU-' },
};
const signOf: Record<string, string> = { کوتاه: 'U', بلند: '-', کشیده: '=' };
/**
 * An unknown length joins as nothing, so the signs come out too short and match no correct scan.
 */
const signsOf = (lengths: string) =>
  lengths
    .split('، ')
    .map(length => signOf[length])
    .join('');

test.each([
  [1, (text, choice) => scans[quoted(text)] === signsOf(choice)],
  [2, (text, choice) => scans[choice] === signsOf(/: (.+)؟/.exec(text)![1]!)],
  [
    3,
    (text, choice) => {
      // The question prints en dashes with spaces between the signs; both are brought to the
      // notation of scans, whose feet are then joined, so two of U-- must equal U--U--.
      const signs = /چنین است: ([U– ]+) \(/.exec(text)![1]!.replaceAll('–', '-').replaceAll(' ', '');
      return (
        signs ===
        choice
          .split(' ')
          .map(foot => scans[foot])
          .join('')
      );
    },
  ],
] as [number, Check][])('prosody, kind %i', (place, isRight) => check(prosody[place - 1]!, isRight));
