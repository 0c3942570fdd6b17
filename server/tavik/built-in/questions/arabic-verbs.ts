/*
 * Builds Arabic grammar questions out of small tables instead of storing finished ones. Each entry
 * of `arabicVerbs` draws a verb, person or pattern when `make` is called, puts the right form
 * together from letters and vowel signs, and gets the wrong choices mainly by applying the same
 * rule to other rows of the table. Simple verbs go through `past`, `present` and `order`; longer
 * forms and nouns go through `filled`, which puts root letters into a numbered pattern. The order
 * of `persons` matters: its first row is "he", and rows close to each other count as similar.
 */
import { shuffled } from '../../exam-question';
import { oneOf, type ProblemPattern } from './question-source';

/** Signs above and below the letters. */
const [A, I, U, NONE, DOUBLE] = ['\u064E', '\u0650', '\u064F', '\u0652', '\u0651'];

/**
 * Verbs of three letters: the vowel of the second one in past and present, and the meaning of both for "he", unless
 * that is written like another verb.
 */
const verbs: [letters: string, past: string, present: string, meaning?: [string, string]][] = [
  ['كتب', A, U, ['نوشت', 'نویسد']],
  ['دخل', A, U],
  ['خرج', A, U],
  ['شكر', A, U],
  ['نصر', A, U],
  ['ذهب', A, A, ['رفت', 'رود']],
  ['فتح', A, A],
  ['جمع', A, A],
  ['جلس', A, I, ['نشست', 'نشیند']],
  ['غسل', A, I],
  ['حمل', A, I],
  ['ضرب', A, I, ['زد', 'زند']],
  ['سمع', I, A, ['شنید', 'شنود']],
  ['شرب', I, A, ['نوشید', 'نوشد']],
  ['فهم', I, A, ['فهمید', 'فهمد']],
  ['ضحك', I, A, ['خندید', 'خندد']],
];

/**
 * What a person adds around the three letters of a root. The sign of the third letter belongs to
 * the ending, so every ending has to start with one: `past`, `present` and `order` put nothing
 * between that letter and the ending.
 */
interface Person {
  pronoun: string;
  pastEnd: string;
  /**
   * Has no vowel of its own, since `present` puts the same one after it for every person.
   */
  presentStart: string;
  presentEnd: string;
  /** Only who is spoken to can be told to do something. */
  orderEnd?: string;
}

/**
 * "He" has to stay first: `he` is read from that place, and the questions skip it with `slice(1)`.
 * The rest of the order decides which forms `otherForms` takes for near. Two persons may share a
 * form: "هِيَ" and "أَنْتَ" have the same start and end in the present.
 */
const persons: Person[] = [
  { pronoun: 'هُوَ', pastEnd: A, presentStart: 'ي', presentEnd: U },
  { pronoun: 'هِيَ', pastEnd: `${A}ت${NONE}`, presentStart: 'ت', presentEnd: U },
  { pronoun: 'هُمْ', pastEnd: `${U}وا`, presentStart: 'ي', presentEnd: `${U}ون${A}` },
  { pronoun: 'هُنَّ', pastEnd: `${NONE}ن${A}`, presentStart: 'ي', presentEnd: `${NONE}ن${A}` },
  { pronoun: 'أَنْتَ', pastEnd: `${NONE}ت${A}`, presentStart: 'ت', presentEnd: U, orderEnd: NONE },
  {
    pronoun: 'أَنْتِ',
    pastEnd: `${NONE}ت${I}`,
    presentStart: 'ت',
    presentEnd: `${I}ين${A}`,
    orderEnd: `${I}ي`,
  },
  {
    pronoun: 'أَنْتُمْ',
    pastEnd: `${NONE}ت${U}م${NONE}`,
    presentStart: 'ت',
    presentEnd: `${U}ون${A}`,
    orderEnd: `${U}وا`,
  },
  {
    pronoun: 'أَنْتُنَّ',
    pastEnd: `${NONE}ت${U}ن${A}${DOUBLE}`,
    presentStart: 'ت',
    presentEnd: `${NONE}ن${A}`,
    orderEnd: `${NONE}ن${A}`,
  },
  { pronoun: 'أَنَا', pastEnd: `${NONE}ت${U}`, presentStart: 'أ', presentEnd: U },
  { pronoun: 'نَحْنُ', pastEnd: `${NONE}نا`, presentStart: 'ن', presentEnd: U },
];
/**
 * The form that questions quote as the base of a verb. The cast is there because the type of an
 * array doesn't say that it has a first element.
 */
const [he] = persons as [Person];
/**
 * `NONE` is a character as well, so "أَنْتَ" with nothing but that sign as its ending is kept.
 * Only persons without `orderEnd` drop out, which leaves four.
 */
const spokenTo = persons.filter(({ orderEnd }) => orderEnd);

type Verb = (typeof verbs)[number];
/**
 * The first letter has the same vowel in every verb; only that of the second comes from the table.
 * "كتب" for "هِيَ" gets A, A and then the ending with its own A: "كَتَبَتْ".
 */
const past = ([[one, two, three], vowel]: Verb, { pastEnd }: Person) =>
  `${one}${A}${two}${vowel}${three}${pastEnd}`;
/**
 * Skips the past vowel in the verb and takes the one after it. `end` lets a caller replace the
 * ending of the person: "كتب" for "he" is "يَكْتُبُ", but with `NONE` it becomes "يَكْتُبْ", as it
 * must after "لَمْ".
 */
const present = (
  [[one, two, three], , vowel]: Verb,
  { presentStart, presentEnd }: Person,
  end = presentEnd,
) => `${presentStart}${A}${one}${NONE}${two}${vowel}${three}${end}`;
const order = ([[one, two, three], , vowel]: Verb, { orderEnd }: Person) =>
  `ا${vowel === U ? U : I}${one}${NONE}${two}${vowel}${three}${orderEnd}`;

/** All forms but one, those of persons near to it first. */
const otherForms = (answer: string, person: Person, form: (other: Person) => string, all = persons) => {
  // `person` has to be in `all`, or this is -1 and the distances mean nothing. That is why the
  // order question passes `spokenTo` for both.
  const place = all.indexOf(person);
  // Compares texts, not persons, because another person may have the very form that is right: for
  // "أَنْتَ" in the present, that of "هِيَ" goes too. Sorting is stable, so of two equally near
  // persons the one earlier in the table comes first. For place 4 these are 3 and 5, then 2 and 6.
  return all
    .map((other, i) => ({ text: form(other), distance: Math.abs(i - place) }))
    .filter(({ text }) => text !== answer)
    .sort((one, other) => one.distance - other.distance)
    .map(({ text }) => text);
};

/** Nouns and verbs that more letters make of a root, where 1, 2 and 3 stand for its letters. */
const longForms = [
  { past: 'أَ1ْ2َ3َ', noun: 'إِ1ْ2ا3', pattern: 'إِفْعال', roots: ['خرج', 'رسل', 'نزل', 'كرم'] },
  { past: '1َ2َّ3َ', noun: 'تَ1ْ2ي3', pattern: 'تَفْعيل', roots: ['علم', 'درس', 'قدم', 'شجع'] },
  { past: '1ا2َ3َ', noun: 'مُ1ا2َ3َة', pattern: 'مُفاعَلَة', roots: ['شهد', 'سفر', 'سعد', 'حفظ'] },
  { past: 'تَ1َ2َّ3َ', noun: 'تَ1َ2ُّ3', pattern: 'تَفَعُّل', roots: ['علم', 'كلم', 'خرج', 'قدم'] },
  { past: 'تَ1ا2َ3َ', noun: 'تَ1ا2ُ3', pattern: 'تَفاعُل', roots: ['عرف', 'عمل', 'شرك', 'فهم'] },
  { past: 'اِ1ْتَ2َ3َ', noun: 'اِ1ْتِ2ا3', pattern: 'اِفْتِعال', roots: ['كسب', 'جمع', 'شرك', 'حرم'] },
  { past: 'اِنْ1َ2َ3َ', noun: 'اِنْ1ِ2ا3', pattern: 'اِنْفِعال', roots: ['كسر', 'قلب', 'فتح', 'قطع'] },
  { past: 'اِسْتَ1ْ2َ3َ', noun: 'اِسْتِ1ْ2ا3', pattern: 'اِسْتِفْعال', roots: ['خدم', 'خرج', 'غفر', 'قبل'] },
];
/**
 * Digits count from 1 and the letters from 0, hence the step back. `letters` needs three
 * characters without signs, as the signs are in the pattern: "مَ1ْ2و3" with "كتب" gives "مَكْتوب".
 */
const filled = (pattern: string, letters: string) =>
  pattern.replace(/[123]/g, place => letters[Number(place) - 1]!);

/**
 * `form` is for filling in, while `pattern` is the same shape written with the letters "فعل", as
 * the explanation shows it. Both have to be changed together.
 */
const nouns = [
  { name: 'اسم فاعل', form: '1ا2ِ3', pattern: 'فاعِل' },
  { name: 'اسم مفعول', form: 'مَ1ْ2و3', pattern: 'مَفْعول' },
];
/**
 * Serve only as wrong choices. With "كتب" they give "مَكْتَب", "كَتّاب" and "مُكْتِب".
 */
const otherNouns = ['مَ1ْ2َ3', '1َ2ّا3', 'مُ1ْ2ِ3'];

/** What stands around a verb in the third person, and what it means. */
const meanings: [arabic: (verb: Verb) => string, persian: (past: string, present: string) => string][] = [
  [verb => present(verb, he), (_, now) => `می‌${now}`],
  [verb => `س${A}${present(verb, he)}`, then => `خواهد ${then}`],
  [verb => `كانَ ${present(verb, he)}`, then => `می‌${then}`],
  [verb => `لَمْ ${present(verb, he, NONE)}`, then => `ن${then}`],
  [verb => `لا ${present(verb, he)}`, (_, now) => `نمی‌${now}`],
];

/**
 * The length of `wrong` differs between the entries, from three texts for the order to nine for
 * the past, so whoever shows four choices has to pick from it.
 */
export const arabicVerbs: ProblemPattern[] = [
  {
    topics: ['صرف فعل', 'فعل عربی'],
    // Asks for the past of a person, given that of "he". All persons but the right one supply
    // wrong forms, "he" among them.
    make() {
      // "He" is left out since the question itself quotes his form, which would give the answer
      // away.
      const [verb, person] = [oneOf(verbs), oneOf(persons.slice(1))];
      const answer = past(verb, person);
      return {
        text: `فعل ماضی «${past(verb, he)}» برای ضمیر «${person.pronoun}» کدام است؟`,
        answer,
        wrong: otherForms(answer, person, other => past(verb, other)),
        explanation: `پایان فعل ماضی ضمیرش را نشان می‌دهد: «${person.pronoun} ${answer}».`,
      };
    },
  },
  {
    topics: ['صرف فعل', 'فعل عربی'],
    // Works as the question about the past does, but some persons share a form here. When one of
    // those is asked for, `otherForms` removes its twin, so that a right form never stands among
    // the wrong ones.
    make() {
      const [verb, person] = [oneOf(verbs), oneOf(persons.slice(1))];
      const answer = present(verb, person);
      return {
        text: `فعل مضارع «${present(verb, he)}» برای ضمیر «${person.pronoun}» کدام است؟`,
        answer,
        wrong: otherForms(answer, person, other => present(verb, other)),
        explanation: `فعل مضارع این ضمیر با «${person.presentStart}» آغاز می‌شود: «${person.pronoun} ${answer}».`,
      };
    },
  },
  {
    topics: ['صرف فعل', 'فعل عربی'],
    // Starts from the present of the same person, not from that of "he", because the explanation
    // tells how the order is made from it: the "ت" falls away and another letter takes its place.
    make() {
      // With four persons who can be told something, and a different ending for each, exactly
      // three wrong forms are left.
      const [verb, person] = [oneOf(verbs), oneOf(spokenTo)];
      const answer = order(verb, person);
      return {
        text: `فعل امر از «${present(verb, person)}» برای ضمیر «${person.pronoun}» کدام است؟`,
        answer,
        wrong: otherForms(answer, person, other => order(verb, other), spokenTo),
        explanation: `حرف «ت» از آغاز مضارع می‌افتد و به جایش همزه می‌آید. پایان فعل هم برای «${person.pronoun}» چنین می‌شود: «${answer}».`,
      };
    },
  },
  {
    topics: ['ثلاثی مزید', 'مصدر عربی', 'باب‌های عربی'],
    // Asks for the noun that belongs to a verb of a longer form. The wrong choices put the same
    // letters into the nouns of the seven other forms, so only the pattern tells them apart.
    make() {
      const form = oneOf(longForms);
      const letters = oneOf(form.roots);
      const place = longForms.indexOf(form);
      // Goes round the table from the row after the one drawn, so that the wrong choices don't
      // start with the same forms each time. For row 2 the order is 3 to 7, then 0 and 1; for the
      // last row the first part is empty.
      const others = [...longForms.slice(place + 1), ...longForms.slice(0, place)];
      // The explanation fills the pattern of the verb with "فعل", the letters by which Arabic
      // grammar names its patterns. For "أَ1ْ2َ3َ" this gives "أَفْعَلَ".
      return {
        text: `مصدر فعل «${filled(form.past, letters)}» کدام است؟`,
        answer: filled(form.noun, letters),
        wrong: others.map(({ noun }) => filled(noun, letters)),
        explanation: `این فعل بر وزن «${filled(form.past, 'فعل')}» است و مصدر آن بر وزن «${form.pattern}» می‌آید.`,
      };
    },
  },
  {
    topics: ['اسم فاعل', 'اسم مفعول'],
    // Asks for one of the two nouns of a root. The other one leads the wrong choices, as it is the
    // likeliest to be mixed up with the answer.
    make() {
      const asked = oneOf(nouns);
      // Only these ten roots are drawn. Verbs without an object, such as "جلس" and "ذهب", have no
      // plain "اسم مفعول", so a new root in `verbs` has to be added here by hand if both nouns of
      // it are in use.
      const [letters] = oneOf(verbs.filter(([root]) => /كتب|شكر|نصر|فتح|غسل|حمل|ضرب|سمع|شرب|فهم/.test(root)));
      // Finds the other row by identity, which works while `nouns` has two rows; with more, it
      // would be the first that wasn't asked for.
      const other = nouns.find(each => each !== asked)!;
      return {
        text: `${asked.name} از ریشه‌ی «${[...letters].join(' ')}» کدام است؟`,
        answer: filled(asked.form, letters),
        wrong: [other.form, ...otherNouns].map(form => filled(form, letters)),
        explanation: `${asked.name} از فعل ثلاثی مجرد بر وزن «${asked.pattern}» ساخته می‌شود.`,
      };
    },
  },
  {
    topics: ['ترجمه فعل', 'فعل عربی'],
    // Shows an Arabic phrase and asks for its Persian meaning. All choices are about the same
    // verb, so that knowing the word isn't enough: tense and negation decide.
    make() {
      // Not every verb has a meaning in the table. This filter is what allows the `!` in the next
      // line.
      const verb = oneOf(verbs.filter(([, , , meaning]) => meaning));
      const [then, now] = verb[3]!;
      const asked = oneOf(meanings);
      // Both halves come from the same row, so phrase and translation always match. For "كتب" the
      // fourth row gives "لَمْ يَكْتُبْ" and "ننوشت".
      const [arabic, persian] = [asked[0](verb), asked[1](then, now)];
      const others = meanings.filter(other => other !== asked).map(([, other]) => other(then, now));
      // The wrong choices come in the order of the table, with none nearer to the answer than
      // another, so they are mixed here.
      return {
        text: `ترجمه‌ی درست «${arabic}» کدام است؟`,
        answer: persian,
        wrong: shuffled(others),
        explanation: `«${past(verb, he)}» یعنی «${then}»، و «${arabic}» یعنی «${persian}».`,
      };
    },
  },
];
