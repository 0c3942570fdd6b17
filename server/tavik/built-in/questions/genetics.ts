/*
 * Makes genetics questions whose answers are counted, not looked up: the parents are drawn, their
 * possible children are listed, and the share that fits the question becomes the answer. One-trait
 * crosses, haemophilia and blood groups answer in percent and share the same helpers, while the
 * two-trait cross counts sixteenths and the gamete question takes a power of two. Family trees are
 * left to inheritanceInFamily.
 */
import { shuffled } from '../../exam-question';
import { fa } from '../words';
import { inheritanceInFamily } from './pedigree';
import { formula, oneOf, pick, type ProblemPattern } from './question-source';

const traits = [
  { letter: 'R', dominant: 'گل ارغوانی', recessive: 'گل سفید' },
  { letter: 'Y', dominant: 'دانه‌ی زرد', recessive: 'دانه‌ی سبز' },
  { letter: 'W', dominant: 'دانه‌ی صاف', recessive: 'دانه‌ی چروکیده' },
  { letter: 'T', dominant: 'ساقه‌ی بلند', recessive: 'ساقه‌ی کوتاه' },
  { letter: 'G', dominant: 'غلاف سبز', recessive: 'غلاف زرد' },
] as const;

const percent = (share: number) => `${fa(100 * share)} درصد`;
/**
 * These are the shares that two or four equally likely children can give. Quarters are exact in
 * floating point, so otherPercents can drop the answer with a plain comparison.
 */
const percents = [0, 0.25, 0.5, 0.75, 1];
/** Those nearest to the answer are the most plausible. */
const otherPercents = (share: number) =>
  percents
    .filter(other => other !== share)
    .sort((one, other) => Math.abs(one - share) - Math.abs(other - share))
    .map(percent);

/** Every child that two parents can have, each as likely as the others. */
const cross = (one: readonly string[], other: readonly string[]) =>
  one.flatMap(first => other.map(second => [first, second].sort().join('')));
/**
 * An empty list would give NaN; the callers pass two or four children.
 */
const shareOf = <T>(items: readonly T[], fits: (item: T) => boolean) =>
  items.filter(fits).length / items.length;

const bloodGroups = ['A', 'B', 'AB', 'O'] as const;
/**
 * Relies on cross having sorted the letters, so that O comes last. AA becomes A, AO loses its O,
 * AB stays, and OO becomes O because the lookbehind spares a letter with nothing before it.
 */
const bloodGroupOf = (alleles: string) =>
  alleles
    .replace('AA', 'A')
    .replace('BB', 'B')
    .replace(/(?<=.)O/, '');
const bloodAlleles = ['AA', 'AO', 'BB', 'BO', 'AB', 'OO'];

/**
 * A mother has two alleles, one on each X, while a father has a single one, as his Y carries none.
 */
const mothers = [
  { text: 'سالم و ناقل', alleles: ['H', 'h'] },
  { text: 'سالم و غیرناقل', alleles: ['H', 'H'] },
  { text: 'هموفیل', alleles: ['h', 'h'] },
];
const fathers = [
  { text: 'سالم', allele: 'H' },
  { text: 'هموفیل', allele: 'h' },
];

export const genetics: ProblemPattern[] = [
  {
    topics: ['ژنتیک', 'وراثت', 'مندل'],
    make() {
      const { letter, dominant, recessive } = oneOf(traits);
      const small = letter.toLowerCase();
      const genotypes = [letter + letter, letter + small, small + small];
      const [one, other] = [oneOf(genotypes), oneOf(genotypes)];
      // Spreading turns "Rr" into its two letters. Capitals sort before small letters, so Rr × Rr
      // gives RR, Rr, Rr, rr, with the mixed child spelt the same way whichever parent gave the R.
      const children = cross([...one], [...other]);
      const isRecessive = pick(0, 1) === 1;
      // Comparing with isRecessive lets one test serve both questions: for Rr × Rr the recessive
      // trait has a share of 0.25 and the dominant one 0.75.
      const share = shareOf(children, child => (child === small + small) === isRecessive);
      return {
        text: `در نخودفرنگی، دگره‌ی ${dominant} (${formula(letter)}) بر دگره‌ی ${recessive} (${formula(small)}) بارز است. از آمیزش ${formula(`${one} × ${other}`)} انتظار داریم چند درصد زاده‌ها ${isRecessive ? recessive : dominant} داشته باشند؟`,
        answer: percent(share),
        wrong: otherPercents(share),
        explanation: `زاده‌ها به یک اندازه محتمل‌اند: ${children.map(formula).join('، ')}. تنها ${formula(small + small)} ${recessive} دارد.`,
      };
    },
  },
  {
    topics: ['ژنتیک', 'وراثت', 'مندل', 'دو صفتی'],
    make() {
      const first = oneOf(traits);
      // The second trait must differ from the first, or both genes would have the same letter.
      const second = oneOf(traits.filter(trait => trait !== first));
      // One parent is mixed in both genes; the other is, for each gene, mixed or purely recessive.
      // So a trait shows in 1, 2 or 3 of 4 children, never in 0 or 4.
      const parents = [first, second].map(({ letter }) => {
        const small = letter.toLowerCase();
        return { one: letter + small, other: pick(0, 1) ? letter + small : small + small };
      });
      const asked = [first, second].map(({ dominant, recessive }, i) => {
        const isRecessive = pick(0, 1) === 1;
        const { one, other } = parents[i]!;
        // A child shows the recessive trait only if both its letters are small. Rr × Rr leaves 3
        // dominant children or 1 recessive, and Rr × rr leaves 2 of either.
        const shown = cross([...one], [...other]).filter(child => /^[a-z]+$/.test(child) === isRecessive);
        return { name: isRecessive ? recessive : dominant, count: shown.length };
      });
      const [one, other] = [parents.map(each => each.one).join(''), parents.map(each => each.other).join('')];
      // Genes on different chromosomes are inherited independently, so the quarters multiply into
      // sixteenths: 3 of 4 and 1 of 4 give 3 of 16. The possible products are 1, 2, 3, 4, 6 and 9,
      // the very list the wrong answers are drawn from.
      const answer = asked[0]!.count * asked[1]!.count;
      return {
        text: `در نخودفرنگی، ${first.dominant} بر ${first.recessive} و ${second.dominant} بر ${second.recessive} بارز است و ژن‌هایشان روی دو فام‌تن متفاوت‌اند. از آمیزش ${formula(`${one} × ${other}`)} چند شانزدهم زاده‌ها هم ${asked[0]!.name} و هم ${asked[1]!.name} دارند؟`,
        answer,
        wrong: shuffled([1, 2, 3, 4, 6, 9]).filter(other => other !== answer),
        explanation: `هر صفت را جدا حساب کن: ${asked.map(({ name, count }) => `${fa(count)} چهارم زاده‌ها ${name} دارند`).join(' و ')}، پس هر دو با هم ${formula(`${asked[0]!.count} × ${asked[1]!.count} = ${answer}`)} شانزدهم.`,
      };
    },
  },
  {
    topics: ['ژنتیک', 'وراثت', 'کامه', 'گامت'],
    make() {
      // The mixed pair is listed twice, so it has two of the three places and the pure pair has
      // one.
      const genes = ['A', 'B', 'D', 'E'].map(letter =>
        oneOf([letter + letter, letter + letter.toLowerCase(), letter + letter.toLowerCase()]),
      );
      const mixed = genes.filter(([one, other]) => one !== other).length;
      // A pure pair gives one kind of gamete and a mixed pair two, so AA Bb Dd EE makes 4. Without
      // mixed pairs the answer is 1 and its half is no whole number, which the isInteger filter
      // below removes.
      const answer = 2 ** mixed;
      return {
        text: `جانداری با ژن‌نمود ${formula(genes.join(' '))}، که هر ژن آن روی فام‌تن دیگری است، چند نوع کامه (گامت) می‌سازد؟`,
        answer,
        wrong: [2 * mixed, 2 * answer, answer / 2, 4, 8].filter(Number.isInteger),
        explanation: `فقط جایگاه‌های ناخالص دو حالت دارند. اینجا ${fa(mixed)} جایگاه ناخالص است: ۲ به توان ${fa(mixed)} می‌شود ${fa(answer)}.`,
      };
    },
  },
  {
    topics: ['ژنتیک', 'وراثت', 'وابسته به جنس', 'هموفیلی'],
    make() {
      const [mother, father, isSon] = [oneOf(mothers), oneOf(fathers), pick(0, 1) === 1];
      // A son gets his only X from his mother, so the father's allele is left out; a daughter gets
      // one from each parent.
      const children = mother.alleles.map(allele => (isSon ? allele : allele + father.allele));
      // A child is ill when no H is present. With a carrier mother and an ill father the daughters
      // are Hh and hh, a share of 0.5.
      const share = shareOf(children, child => !child.includes('H'));
      return {
        text: `هموفیلی بیماری نهفته‌ی وابسته به ${formula('X')} است. پدر ${father.text} و مادر ${mother.text} است. احتمال اینکه ${isSon ? 'پسرشان' : 'دخترشان'} هموفیل باشد چند درصد است؟`,
        answer: percent(share),
        wrong: otherPercents(share),
        explanation: isSon
          ? `پسر تنها فام‌تن ${formula('X')} خود را از مادر می‌گیرد، پس فقط دگره‌های مادر مهم‌اند.`
          : `دختر یک فام‌تن ${formula('X')} از پدر و یکی از مادر می‌گیرد و تنها وقتی بیمار است که هر دو دگره‌ی بیماری داشته باشند.`,
      };
    },
  },
  {
    topics: ['ژنتیک', 'وراثت', 'گروه خونی', 'گروه‌های خونی'],
    make() {
      const [one, other] = [oneOf(bloodAlleles), oneOf(bloodAlleles)];
      const children = cross([...one], [...other]);
      // The group is drawn without regard to the parents, so 0 percent is a possible answer, as
      // for B with AA × OO. AO × BO gives AB, AO, BO and OO, one quarter for each group.
      const group = oneOf(bloodGroups);
      const share = shareOf(children, child => bloodGroupOf(child) === group);
      return {
        text: `ژن‌نمود گروه خونی پدر ${formula(one)} و مادر ${formula(other)} است. احتمال اینکه گروه خونی فرزندشان ${formula(group)} باشد چند درصد است؟`,
        answer: percent(share),
        wrong: otherPercents(share),
        explanation: `فرزند از هر کدام یک دگره می‌گیرد: ${children.map(formula).join('، ')}. دگره‌های ${formula('A')} و ${formula('B')} هم‌توان‌اند و هر دو بر ${formula('O')} بارزند.`,
      };
    },
  },
  { topics: ['ژنتیک', 'وراثت', 'دودمانه', 'شجره‌نامه'], make: inheritanceInFamily },
];
