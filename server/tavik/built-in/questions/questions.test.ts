/*
 * Checks that random problems of each pattern have exactly one right choice. Each problem comes
 * from draftProblem, and plain reduces it to simple text. The first expression in checks that fits
 * the question picks out its numbers, and the check beside it judges every choice separately. Many
 * checks take another route than the pattern does, such as numerical slopes, term-by-term sums or
 * trying all genes, so a mistake in a formula is not simply repeated here.
 */
import { expect, test } from 'vitest';
import { toLatinDigits } from '#contract/rules/digits';
import { chemistry } from './chemistry';
import { genetics } from './genetics';
import { mathematics } from './mathematics';
import { physics } from './physics';
import { draftProblem } from './question-source';
import { schoolMathematics } from './school-mathematics';
import { statistics } from './statistics';
import { trigonometry } from './trigonometry';

const RUNS = Number(process.env['RUNS'] ?? 200);

/**
 * Persian digits, invisible direction marks and no-break spaces would keep the expressions in
 * checks from matching and Number from reading a choice.
 */
const plain = (text: string) =>
  toLatinDigits(text)
    .replace(/[\u2060\u2066-\u2069\u200f]/g, '')
    .replaceAll('\u00a0', ' ');

/** The slope of a function at a point, without any rule for derivatives. */
const slope = (f: (x: number) => number, x: number) => (f(x + 1e-4) - f(x - 1e-4)) / 2e-4;
/**
 * Adds term by term instead of using the closed formula: first 3, step 2, count 4 is 3 + 5 + 7 + 9
 * = 24.
 */
const triangular = (first: number, step: number, count: number) =>
  Array.from({ length: count }, (_, i) => first + i * step).reduce((sum, term) => sum + term, 0);
const atoms: Record<string, number> = { H: 1, C: 12, O: 16 };
const sub = '₀₁₂₃₄₅₆₇₈₉';
const molarMass = (symbol: string) =>
  [...symbol.matchAll(/([HCO])([₀-₉]*)/g)].reduce((sum, [, atom, count]) => {
    // An element without a subscript leaves an empty string, which counts as 1: H₂O is 2 × 1 + 16
    // = 18.
    const digits = [...count!].map(digit => sub.indexOf(digit)).join('');
    return sum + atoms[atom!]! * Number(digits || 1);
  }, 0);
const power = (text: string) => Number([...text].map(digit => '⁰¹²³⁴⁵⁶⁷⁸⁹'.indexOf(digit)).join(''));

/** 6x² and 5 of "6x² + 5" at a place. */
const valueAt = (terms: string, x: number) =>
  terms.split(' + ').reduce((sum, term) => {
    // A term without x is a constant, and x without an exponent has power 1. At x = 2, 6x² + 5 is
    // 24 + 5 = 29.
    const [, factor, variable, exponent] = /^(\d+)(x?)([²³]?)$/.exec(term)!;
    return sum + Number(factor) * (variable ? x ** (exponent === '³' ? 3 : exponent ? 2 : 1) : 1);
  }, 0);

/** −√3/2 */
function numberOf(text: string): number {
  // The sign is the typographic minus, not a hyphen. −√3/2 gives minus, root, 3 and 2, so about
  // −0.866; without a slash the divisor is 1.
  const [, minus, root, above, below] = /^(−?)(√?)(\d+)(?:\/(\d+))?$/.exec(text)!;
  return ((minus ? -1 : 1) * (root ? Math.sqrt(Number(above)) : Number(above))) / Number(below ?? 1);
}
/**
 * Leaves room for rounding in slopes, roots and sines. A choice that does not read as a number
 * becomes NaN, which is near nothing and so counts as wrong.
 */
const near = (one: number, other: number) => Math.abs(one - other) < 0.01;
const degrees = (angle: number) => (angle * Math.PI) / 180;
const numbersIn = (text: string) => text.split('، ').map(Number);
const average = (numbers: number[]) => numbers.reduce((sum, each) => sum + each, 0) / numbers.length;

/** How often something comes out in so many tries, each as good as the others. */
function shareOf<T>(possible: T[], fits: (each: T) => boolean) {
  // Equal outcomes must stay in the list, since each entry is one chance: Aa × Aa gives AA, Aa, aA
  // and aa, so three in four show the dominant trait.
  return possible.filter(fits).length / possible.length;
}
/**
 * A string is taken letter by letter here, so a genotype splits into the alleles that a parent can
 * pass on.
 */
const pairs = <T, U>(ones: Iterable<T>, others: Iterable<U>) =>
  [...ones].flatMap(one => [...others].map((other): [T, U] => [one, other]));

/** Whether a family can come about, by trying all genes that its parents may have. */
function canInherit(
  way: string,
  ill: { father: boolean; mother: boolean; sons: boolean[]; daughters: boolean[] },
) {
  const isDominant = way.includes('بارز');
  const onX = way.includes('X');
  // A 1 is the allele of the illness. One is enough if the illness is dominant; if it is
  // recessive, there may be no 0.
  const isIll = (genes: string) => (isDominant ? genes.includes('1') : !genes.includes('0'));
  const fathers = (onX ? ['0', '1'] : ['00', '01', '11']).filter(genes => isIll(genes) === ill.father);
  const mothers = ['00', '01', '11'].filter(genes => isIll(genes) === ill.mother);
  return pairs(fathers, mothers).some(([father, mother]) => {
    const daughters = pairs(father, mother).map(genes => isIll(genes.join('')));
    // A son gets his X from the mother alone, so the father's allele plays no part.
    const sons = onX ? [...mother].map(isIll) : daughters;
    // Only the kinds of children matter, not how many there are, because each birth can bring any
    // of the outcomes again. On a dominant X, an ill father 1 and a healthy mother 00 have only
    // daughters 10, all ill, so one healthy daughter rules that pair out.
    return ill.sons.every(son => sons.includes(son)) && ill.daughters.every(each => daughters.includes(each));
  });
}

const capitals = (genes: string) => /[A-Z]/.test(genes);
/**
 * O hides behind another allele but shows when alone: AO and OA become A, OO becomes O, AB stays
 * AB. Sorting puts O last, where the replacement looks for it.
 */
const bloodOf = (alleles: string[]) => [...new Set(alleles)].sort().join('').replace(/(.)O/, '$1');

type Check = (choice: string, ...found: string[]) => boolean;
/** Of a number, from the numbers in the text. */
const is =
  (solve: (...numbers: number[]) => number): Check =>
  (choice, ...found) =>
    near(Number(choice), solve(...found.map(Number)));
const isPercent =
  (solve: (...found: string[]) => number): Check =>
  (choice, ...found) =>
    near(Number.parseInt(choice), 100 * solve(...found));

/** Tells the right choice of each kind of problem, worked out in another way than where the problem is made. */
const checks: [RegExp, Check][] = [
  [/حاصل (\d+) \+ (\d+) چند/, is((one, other) => one + other)],
  [/حاصل (\d+) − (\d+) چند/, is((one, other) => one - other)],
  [/حاصل (\d+) × (\d+) چند/, is((one, other) => one * other)],
  [/تقسیم (\d+) بر (\d+)/, is((whole, by) => whole % by)],
  [
    /حاصل (\d+)\/(\d+) \+ (\d+)\//,
    (choice, one, whole, other) => near(numberOf(choice) * Number(whole), Number(one) + Number(other)),
  ],
  [/طول (\d+) و عرض (\d+) .* مساحت/, is((length, width) => length * width)],
  [/طول (\d+) و عرض (\d+) .* محیط/, is((length, width) => 2 * length + 2 * width)],
  [/مثلثی (\d+) و (\d+) درجه/, is((one, other) => 180 - one - other)],
  [/یک (\d+)ضلعی/, is(sides => sides * (180 - 360 / sides))],
  [/قاعده‌ی (\d+) و ارتفاع (\d+)/, is((base, height) => (base * height) / 2)],
  [/^(\d+) درصد (\d+) چند/, is((share, whole) => (share / 100) * whole)],
  [/حاصل \(−(\d+)\) \+ (\d+)/, (choice, one, other) => numberOf(choice) === Number(other) - Number(one)],
  [/^(\d+) به توان (\d+)/, is((base, power) => base ** power)],
  [/معادله‌ی (\d+)x \+ (\d+) = (\d+)/, is((factor, more, sum) => (sum - more) / factor)],
  [
    /شمارنده‌ی مشترک (\d+) و (\d+)/,
    is((one, other) =>
      Math.max(...Array.from({ length: one }, (_, i) => i + 1).filter(by => !(one % by || other % by))),
    ),
  ],
  [
    /f\(x\) = (\d+)x² \+ (\d+)x \+ (\d+).*x = (\d+)/,
    is((a, b, c, x) => slope(t => a * t * t + b * t + c, x)),
  ],
  [/f\(x\) = \((\d+)x \+ (\d+)\)².*x = (\d+)/, is((a, b, x) => slope(t => (a * t + b) ** 2, x))],
  [
    /f\(x\) = (\d+)x³ \+ (\d+)x/,
    (choice, a, b) =>
      [1, 2, 3].every(x =>
        near(
          valueAt(choice, x),
          slope(t => Number(a) * t ** 3 + Number(b) * t, x),
        ),
      ),
  ],
  [/x² − (\d+)x \+ (\d+) = 0/, is((sum, product) => (sum + Math.sqrt(sum * sum - 4 * product)) / 2)],
  [/زاویه‌ی قائمه (\d+) و (\d+)/, is((a, b) => Math.hypot(a, b))],
  [
    /جمله‌ی اول (\d+) و قدرنسبت (\d+) است. مجموع (\d+)/,
    is((first, step, count) => triangular(first, step, count)),
  ],
  [/لگاریتم (\d+) در پایه‌ی (\d+)/, is((value, base) => Math.log(value) / Math.log(base))],
  [/نیروی خالص (\d+) .* جرم (\d+)/, is((force, mass) => force / mass)],
  [/انرژی جنبشی .* جرم (\d+) .* تندی (\d+)/, is((mass, speed) => (mass * speed ** 2) / 2)],
  [/جرم (\d+) کیلوگرم در ارتفاع (\d+)/, is((mass, height) => mass * 10 * height)],
  [/مقاومتی (\d+) اهمی به ولتاژ (\d+)/, is((resistance, voltage) => voltage / resistance)],
  [/مقاومتی (\d+) اهمی جریان (\d+)/, is((resistance, current) => resistance * current ** 2)],
  [/(\d+) متر را در (\d+) ثانیه/, is((distance, time) => distance / time)],
  [/^(\d+) گرم .*\(جرم مولی: (\d+)/, is((grams, mass) => grams / mass)],
  [/جرم (\d+) مول .*\(جرم مولی: (\d+)/, is((moles, mass) => moles * mass)],
  [/در (\d+) لیتر محلول، (\d+) مول/, is((litres, moles) => moles / litres)],
  [/درجه (\d+) است. pOH/, is(acidity => 14 - acidity)],
  [/جرم مولی .* \(([HCO₀-₉]+)\)/, (choice, symbol) => Number(choice) === molarMass(symbol)],
  [/10⁻([⁰-⁹¹²³]+) مول/, (choice, exponent) => Number(choice) === power(exponent)],

  [
    /مقدار (sin|cos|tan) (\d+)°/,
    (choice, name, angle) => near(numberOf(choice), Math[name as 'sin'](degrees(Number(angle)))),
  ],
  [
    /sin θ = (\d+)\/(\d+) و θ (حاده|منفرجه) باشد، (cos|tan)/,
    (choice, above, below, kind, name) => {
      // asin gives only the acute angle; the obtuse one with the same sine is π minus it. For 3/5
      // and an obtuse angle, cos is −0.8.
      const acute = Math.asin(Number(above) / Number(below));
      return near(numberOf(choice), Math[name as 'cos'](kind === 'حاده' ? acute : Math.PI - acute));
    },
  ],
  [
    /^(\d+) درجه چند رادیان/,
    (choice, angle) => {
      const [, factor, part] = /^(\d*)π\/(\d+)$/.exec(choice)!;
      return near((180 * Number(factor || 1)) / Number(part), Number(angle));
    },
  ],
  [/طول (\d+) متر .* زاویه‌ی (\d+) درجه .* ارتفاع/, is((length, angle) => length * Math.sin(degrees(angle)))],
  [/طول (\d+) متر .* زاویه‌ی (\d+) درجه .* فاصله/, is((length, angle) => length * Math.cos(degrees(angle)))],

  [/میانگین داده‌های ([\d، ]+) کدام/, (choice, list) => near(Number(choice), average(numbersIn(list)))],
  [
    /میانه‌ی داده‌های ([\d، ]+) کدام/,
    (choice, list) => {
      const numbers = numbersIn(list);
      // The median has as many numbers below it as above and is in the list itself, as 5 is in 3,
      // 5, 9.
      const below = numbers.filter(each => each < Number(choice)).length;
      return (
        below === numbers.filter(each => each > Number(choice)).length && numbers.includes(Number(choice))
      );
    },
  ],
  [
    /تغییرات داده‌های ([\d، ]+) چقدر/,
    (choice, list) => {
      const sorted = numbersIn(list).sort((one, other) => one - other);
      return Number(choice) === sorted.at(-1)! - sorted[0]!;
    },
  ],
  [
    /واریانس .* داده‌های ([\d، ]+) کدام/,
    (choice, list) => {
      const numbers = numbersIn(list);
      return near(Number(choice), average(numbers.map(each => each * each)) - average(numbers) ** 2);
    },
  ],
  [
    /انحراف معیار داده‌هایی (\d+) است.* در (\d+) ضرب .* با (\d+) جمع/,
    is((deviation, factor, added) => {
      // Two values, one deviation below zero and one above, represent the data. Deviation 3, times
      // 2, plus 5 gives −1 and 11, and half their distance is 6; the added number cancels out.
      const changed = [-deviation, deviation].map(each => each * factor + added);
      return (changed[1]! - changed[0]!) / 2;
    }),
  ],
  [
    /میانگین (\d+) نمره‌ی دانش‌آموزی (\d+) است.* میانگینش (\d+)/,
    (choice, count, before, after) =>
      near(average([...Array<number>(Number(count)).fill(Number(before)), Number(choice)]), Number(after)) &&
      Number(choice) <= 20,
  ],
  [
    /جمع دو عدد (\d+)/,
    is(total => pairs([1, 2, 3, 4, 5, 6], [1, 2, 3, 4, 5, 6]).filter(([a, b]) => a + b === total).length),
  ],
  [/(\d+) مهره‌ی قرمز و (\d+) مهره‌ی آبی/, is((red, blue) => (100 * red) / (red + blue))],

  [
    /دگره‌ی (.+?) \(\w\) بر .* آمیزش (\w\w) × (\w\w) .* زاده‌ها (.+) داشته/,
    isPercent((dominant, one, other, asked) =>
      shareOf(pairs(one, other), genes => capitals(genes.join('')) === (asked === dominant)),
    ),
  ],
  [
    /نخودفرنگی، (.+?) بر .+? و (.+?) بر .* آمیزش (\w{4}) × (\w{4}) .* هم (.+) و هم (.+) دارند/,
    (choice, first, second, one, other, ...asked) => {
      const gametes = (genes: string) => pairs(genes.slice(0, 2), genes.slice(2));
      // Each parent's four gametes make 16 children, repeats included. AaBb × AaBb shows both
      // dominant traits in 9 of them.
      const children = pairs(gametes(one), gametes(other));
      const share = shareOf(children, ([father, mother]) =>
        [first, second].every((dominant, i) => capitals(father[i]! + mother[i]!) === (asked[i] === dominant)),
      );
      return Number(choice) === 16 * share;
    },
  ],
  [
    /ژن‌نمود (\w\w) (\w\w) (\w\w) (\w\w)،/,
    (choice, ...genes) => Number(choice) === genes.map(each => new Set(each).size).reduce((a, b) => a * b),
  ],
  [
    /پدر (\S+) و مادر (.+) است. احتمال اینکه (پسر|دختر)شان/,
    isPercent((father, mother, child) => {
      const ofMother = mother === 'هموفیل' ? [1, 1] : mother === 'سالم و ناقل' ? [0, 1] : [0, 0];
      // A son gets no X from his father, so 1 leaves the mother's allele to decide. A daughter is
      // ill only if both alleles are 1: a healthy father and a carrier mother give a son a chance
      // of one half and a daughter none.
      const ofFather = child === 'پسر' ? 1 : Number(father === 'هموفیل');
      return shareOf(ofMother, allele => allele * ofFather === 1);
    }),
  ],
  [
    /گروه خونی پدر (\w\w) و مادر (\w\w) .* فرزندشان (\w+) باشد/,
    isPercent((father, mother, group) =>
      shareOf(pairs(father, mother), alleles => bloodOf(alleles) === group),
    ),
  ],
  [
    /پدر (\S+) و مادر (\S+) است و این فرزندان را دارند: (.*)\. .* وراثت را (دارد|ندارد)/,
    (choice, father, mother, children, verb) => {
      const count = (who: string) =>
        ['بیمار', 'سالم'].flatMap(state => {
          // A group that the text does not mention adds no children.
          const found = new RegExp(`(\\d) ${who} ${state}`).exec(children);
          return Array<boolean>(Number(found?.[1] ?? 0)).fill(state === 'بیمار');
        });
      const family = { father: father === 'بیمار', mother: mother === 'بیمار' };
      // The question may ask for the way that fits or the one that does not, and its verb says
      // which outcome makes a choice right.
      return (
        canInherit(choice, { ...family, sons: count('پسر'), daughters: count('دختر') }) === (verb === 'دارد')
      );
    },
  ],
];

const patterns = Object.entries({
  schoolMathematics,
  mathematics,
  physics,
  chemistry,
  trigonometry,
  statistics,
  genetics,
}).flatMap(([name, all]) => all.map((pattern, place) => [`${name} ${place + 1}`, pattern] as const));

test.each(patterns)('%s: just one choice is right, whatever the numbers', (_, pattern) => {
  for (let run = 0; run < RUNS; run++) {
    const { text, answer, wrong } = draftProblem(pattern);
    // draftProblem gives at most three wrong choices, so 4 means that there are three and that all
    // choices look different.
    expect(new Set([answer, ...wrong].map(plain)).size, text).toBe(4);
    // A question that no entry in checks fits leaves form undefined, and the test fails at the
    // next line.
    const [form, check] = checks.find(([each]) => each.test(plain(text))) ?? [];
    const found = form!.exec(plain(text))!.slice(1);
    const right = [answer, ...wrong].filter(choice => check!(plain(choice), ...found));
    // Fails both when the check rejects the answer and when it accepts a wrong choice as well.
    expect(right, text).toEqual([answer]);
  }
});
