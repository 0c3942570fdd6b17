/*
 * Makes English verb questions: two patterns ask for the past or the participle of an irregular
 * verb, and a third asks for the form that fits a sentence. The first two take the true forms from
 * a list and build wrong ones with the spelling helpers. The third draws a tense, then a person,
 * an action and time words that suit it, has formsOf build the candidate forms, and picks the
 * right and wrong ones by key.
 */
import { shuffled } from '../../exam-question';
import { latin, oneOf, type ProblemPattern } from './question-source';

/** Base, past, past participle: only verbs whose regular form nobody uses. */
const irregularVerbs = [
  ...['become became become', 'begin began begun', 'break broke broken', 'bring brought brought'],
  ...['build built built', 'buy bought bought', 'catch caught caught', 'choose chose chosen'],
  ...['come came come', 'do did done', 'draw drew drawn', 'drink drank drunk', 'drive drove driven'],
  ...['eat ate eaten', 'fall fell fallen', 'feel felt felt', 'find found found'],
  ...['give gave given', 'go went gone', 'grow grew grown', 'hear heard heard', 'keep kept kept'],
  ...['know knew known', 'leave left left', 'lose lost lost', 'make made made', 'meet met met'],
  ...['ride rode ridden', 'run ran run', 'say said said', 'see saw seen', 'sell sold sold'],
  ...['send sent sent', 'sing sang sung', 'sit sat sat', 'sleep slept slept', 'speak spoke spoken'],
  ...['spend spent spent', 'stand stood stood', 'swim swam swum', 'take took taken', 'teach taught taught'],
  ...['tell told told', 'think thought thought', 'throw threw thrown', 'understand understood understood'],
  ...['wear wore worn', 'win won won', 'write wrote written'],
].map(forms => forms.split(' ') as [string, string, string]);

/**
 * Verbs here that double their last consonant before -ed and -ing. A new verb of this kind has to
 * be added, or its forms come out like "runing".
 */
const doubled = /^(?:begin|run|sit|swim|win)$/;
const stemOf = (base: string) => (doubled.test(base) ? base + base.at(-1)! : base);
/**
 * Dropping a final e before adding -ed avoids a double e: write gives "writed", begin gives
 * "beginned". For an irregular verb the result is the tempting mistake, not a real form.
 */
const regularPast = (base: string) => `${stemOf(base).replace(/e$/, '')}ed`;
/**
 * Verbs in -ee keep both letters, so see gives "seeing"; the others lose a final e, as in
 * "writing".
 */
const withIng = (base: string) => `${/ee$/.test(base) ? base : stemOf(base).replace(/e$/, '')}ing`;
/**
 * Adds -es after ch, sh and o, as in teaches, washes and goes. Verbs in a consonant plus y, such
 * as carry, are not covered, so one added to the lists would be misspelt.
 */
const withS = (base: string) => (/(?:[cs]h|o)$/.test(base) ? `${base}es` : `${base}s`);

interface Action {
  forms: [base: string, past: string, participle: string];
  rest: string;
}
/**
 * The forms must be three words with single spaces between them, since the cast hides a wrong
 * count from the type checker.
 */
const action = (forms: string, rest: string): Action => ({
  forms: forms.split(' ') as Action['forms'],
  rest,
});
const actions = [
  action('write wrote written', 'a letter'),
  action('drink drank drunk', 'some milk'),
  action('eat ate eaten', 'an apple'),
  action('take took taken', 'a picture'),
  action('sing sang sung', 'a song'),
  action('draw drew drawn', 'a map'),
  action('help helped helped', 'the neighbors'),
  action('clean cleaned cleaned', 'the kitchen'),
  action('wash washed washed', 'the dishes'),
  action('cook cooked cooked', 'dinner'),
];
/** What can go on for years. */
const states = [
  action('live lived lived', 'in this house'),
  action('work worked worked', 'at the hospital'),
  action('teach taught taught', 'at this school'),
  action('know knew known', 'my uncle'),
];

/**
 * The auxiliaries are stored for each person because "I" follows neither group: it takes "was"
 * like Sara but "have" like "We". The flag isOne decides only whether the simple present gets its
 * -s.
 */
const people = [
  { name: 'I', is: 'am', was: 'was', has: 'have', isOne: false },
  { name: 'We', is: 'are', was: 'were', has: 'have', isOne: false },
  { name: 'My friends', is: 'are', was: 'were', has: 'have', isOne: false },
  { name: 'The boys', is: 'are', was: 'were', has: 'have', isOne: false },
  { name: 'Sara', is: 'is', was: 'was', has: 'has', isOne: true },
  { name: 'My brother', is: 'is', was: 'was', has: 'has', isOne: true },
  { name: 'Her father', is: 'is', was: 'was', has: 'has', isOne: true },
];

/** Every form that may be asked for or offered. */
function formsOf(
  { is, was, has, isOne }: (typeof people)[number],
  [base, past, participle]: Action['forms'],
) {
  const third = withS(base);
  // For Sara and write this gives simple "writes", misfit "write", mixed "is write", continuous
  // "is writing", perfect "has written" and mixedFuture "will writing". For "We" the values of
  // simple and misfit change places.
  return {
    simple: isOne ? third : base,
    misfit: isOne ? base : third,
    mixed: `${is} ${base}`,
    ing: withIng(base),
    continuous: `${is} ${withIng(base)}`,
    past,
    pastContinuous: `${was} ${withIng(base)}`,
    perfect: `${has} ${participle}`,
    future: `will ${base}`,
    mixedFuture: `will ${withIng(base)}`,
  };
}
/**
 * Derived from the result of formsOf, so the table of tenses cannot name a form that is not built.
 */
type Form = keyof ReturnType<typeof formsOf>;

/** The wrong forms are wrong beside these words, and not just rare. */
const tenses: {
  tense: string;
  meaning: string;
  words: string[];
  right: Form;
  /**
   * Leave out forms that also fit the time words. "Was writing a letter last night" is good
   * English, so pastContinuous is not among the wrong forms of the simple past.
   */
  wrong: Form[];
  /**
   * The present perfect uses states, because "since 2015" needs something that lasts. In both
   * lists base and past must differ, or simple and past would be the same choice.
   */
  actions: Action[];
}[] = [
  {
    tense: 'حال ساده',
    meaning: 'کار همیشگی',
    words: ['every day', 'every morning'],
    right: 'simple',
    wrong: ['misfit', 'mixed', 'ing'],
    actions,
  },
  {
    tense: 'حال استمراری',
    meaning: 'کاری که همین حالا در جریان است',
    words: ['right now', 'at the moment'],
    right: 'continuous',
    wrong: ['past', 'ing', 'mixed'],
    actions,
  },
  {
    tense: 'گذشته‌ی ساده',
    meaning: 'کاری که در زمانی معلوم تمام شده است',
    words: ['yesterday', 'last night', 'two days ago'],
    right: 'past',
    wrong: ['perfect', 'simple', 'future'],
    actions,
  },
  {
    tense: 'گذشته‌ی استمراری',
    meaning: 'کاری که در آن لحظه در جریان بود',
    words: ['when the phone rang', 'when the lights went out'],
    right: 'pastContinuous',
    wrong: ['continuous', 'simple', 'perfect'],
    actions,
  },
  {
    tense: 'حال کامل',
    meaning: 'از گذشته تا حالا',
    words: ['since 2015', 'since last year'],
    right: 'perfect',
    wrong: ['simple', 'past', 'continuous'],
    actions: states,
  },
  {
    tense: 'آینده',
    meaning: 'کاری که هنوز نشده است',
    words: ['tomorrow', 'next week'],
    right: 'future',
    wrong: ['past', 'perfect', 'mixedFuture'],
    actions,
  },
];

export const englishVerbs: ProblemPattern[] = [
  {
    topics: ['افعال بی‌قاعده', 'فعل‌های بی‌قاعده', 'irregular verbs'],
    make() {
      // Past and participle may coincide: for "buy bought bought" the first candidate equals the
      // answer, and buyed, buys and buying are the other three.
      const [base, past, participle] = oneOf(irregularVerbs);
      return {
        text: `گذشته‌ی ساده‌ی فعل «${latin(base)}» کدام است؟`,
        answer: past,
        wrong: [participle, regularPast(base), withS(base), withIng(base)],
        explanation: `سه شکل این فعل: ${latin(`${base}, ${past}, ${participle}`)}.`,
      };
    },
  },
  {
    topics: ['افعال بی‌قاعده', 'فعل‌های بی‌قاعده', 'irregular verbs'],
    make() {
      const [base, past, participle] = oneOf(irregularVerbs);
      return {
        text: `اسم مفعول (شکل سوم) فعل «${latin(base)}» کدام است؟`,
        answer: participle,
        wrong: [past, regularPast(base), withIng(base), withS(base)],
        explanation: `سه شکل این فعل: ${latin(`${base}, ${past}, ${participle}`)}.`,
      };
    },
  },
  {
    topics: ['زمان افعال', 'زمان‌های انگلیسی', 'گرامر', 'tenses', 'grammar'],
    make() {
      const { tense, meaning, words, right, wrong, actions: possible } = oneOf(tenses);
      // Action and time words come from the drawn tense, never from another one. Sara, write and
      // "yesterday" give "Sara ____ a letter yesterday." with the answer "wrote" and the wrong
      // forms "has written", "writes" and "will write".
      const [person, { forms, rest }, when] = [oneOf(people), oneOf(possible), oneOf(words)];
      const found = formsOf(person, forms);
      return {
        text: `${person.name} ____ ${rest} ${when}.`,
        answer: found[right],
        wrong: shuffled(wrong).map(form => found[form]),
        explanation: `«${latin(when)}» نشانه‌ی ${tense} است (${meaning}): ${latin(`${person.name} ${found[right]} ${rest} ${when}.`)}`,
      };
    },
  },
];
