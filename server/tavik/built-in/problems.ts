/*
 * Draws school problems in maths, physics and chemistry with new random numbers and turns them
 * into multiple-choice drafts. A pattern mostly draws the answer or its factors first and derives
 * the given values from them, so that the result comes out whole. Beside the answer it lists what
 * typical slips would give. draftProblem calls make once, sorts out unusable wrong choices, fills
 * up from nearby numbers and cuts the list to three. No state is kept between calls, so text,
 * answer and explanation have to come from the same call.
 */
import { randomInt } from 'node:crypto';
import type { Subject } from '#contract/rules/formula-sheet';
import type { QuestionDraft } from '../exam-question';
import { fa } from './words';

interface Problem {
  text: string;
  /**
   * A number lets draftProblem add nearby wrong choices. A string gets none, so its pattern has to
   * bring three distinct wrong ones itself.
   */
  answer: number | string;
  /** What common mistakes lead to. Some may be the answer after all. */
  wrong: (number | string)[];
  explanation: string;
}

/**
 * Patterns with the same subject and topics may stand side by side, as the three on derivatives
 * nearly do; each is a different kind of task.
 */
export interface ProblemPattern {
  subject: Subject;
  /** What it is asked for by, besides its subject. */
  topics: string[];
  /** A new problem each time, with other numbers. */
  make(): Problem;
}

/**
 * Both ends are included: randomInt leaves out its upper bound, hence the + 1, and pick(2, 7)
 * gives 2 to 7.
 */
const pick = (from: number, to: number) => randomInt(from, to + 1);
/**
 * The list must not be empty, since randomInt throws when its range holds no number.
 */
const oneOf = <T>(items: readonly T[]): T => items[randomInt(items.length)]!;

/** A formula keeps its order of reading inside a Persian sentence, and stays on one line. */
export const formula = (text: string) => `\u2066${fa(text).replaceAll(' ', '\u00a0')}\u2069`;

/**
 * The explanation prints parts = mass, so the two must agree: 12 + 2 × 16 = 44. The question on
 * molar mass states values for H, C and O only, so a substance with another element needs that
 * text extended.
 */
const substances = [
  { name: 'آب', symbol: 'H₂O', mass: 18, parts: '2 × 1 + 16' },
  { name: 'کربن دی‌اکسید', symbol: 'CO₂', mass: 44, parts: '12 + 2 × 16' },
  { name: 'متان', symbol: 'CH₄', mass: 16, parts: '12 + 4 × 1' },
  { name: 'گلوکز', symbol: 'C₆H₁₂O₆', mass: 180, parts: '6 × 12 + 12 × 1 + 6 × 16' },
  { name: 'اتانول', symbol: 'C₂H₆O', mass: 46, parts: '2 × 12 + 6 × 1 + 16' },
  { name: 'هیدروژن پراکسید', symbol: 'H₂O₂', mass: 34, parts: '2 × 1 + 2 × 16' },
] as const;
/**
 * For whole numbers from zero up, digit by digit: 12 becomes ¹². A minus sign would vanish without
 * an error, which is why the pH texts write ⁻ themselves.
 */
const superscript = (number: number) =>
  [...String(number)].map(digit => '⁰¹²³⁴⁵⁶⁷⁸⁹'[Number(digit)]).join('');

export const problemPatterns: ProblemPattern[] = [
  {
    subject: 'math',
    topics: ['مشتق', 'حسابان'],
    make() {
      // With a = 2, b = 4, c = 1 and x = 2 the answer is 12. The slips give 17, 8, 8 and 13; the
      // repeated 8 drops out, which is what the fourth one is there for.
      const [a, b, c, x] = [pick(2, 7), pick(2, 9), pick(1, 9), pick(2, 5)];
      const answer = 2 * a * x + b;
      return {
        text: `اگر ${formula(`f(x) = ${a}x² + ${b}x + ${c}`)} باشد، مقدار مشتق تابع در ${formula(`x = ${x}`)} چقدر است؟`,
        answer,
        wrong: [a * x * x + b * x + c, 2 * a * x, a * x + b, answer + c],
        explanation: `مشتق تابع ${formula(`f′(x) = ${2 * a}x + ${b}`)} است، پس ${formula(`f′(${x}) = ${2 * a} × ${x} + ${b} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'math',
    topics: ['مشتق', 'حسابان'],
    make() {
      // The answer is an expression, so no nearby numbers are added. The three wrong ones keep the
      // old power, forget the factor 3 or leave x on the last term, and differ for every a and b
      // drawn.
      const [a, b] = [pick(2, 6), pick(2, 9)];
      return {
        text: `مشتق تابع ${formula(`f(x) = ${a}x³ + ${b}x`)} کدام است؟`,
        answer: formula(`${3 * a}x² + ${b}`),
        wrong: [`${3 * a}x³ + ${b}`, `${a}x² + ${b}`, `${3 * a}x² + ${b}x`].map(formula),
        explanation: `توان هر جمله در ضریبش ضرب و از توان یکی کم می‌شود: ${formula(`3 × ${a}x² + ${b} = ${3 * a}x² + ${b}`)}.`,
      };
    },
  },
  {
    subject: 'math',
    topics: ['مشتق', 'حسابان', 'قاعده زنجیری'],
    make() {
      const [a, b, x] = [pick(2, 5), pick(1, 6), pick(1, 4)];
      // Slips may meet the answer: a = 3, b = 3 and x = 1 make inner 6 and the answer 36, which is
      // also 6 × 6. That choice is dropped and 38 takes its place.
      const inner = a * x + b;
      const answer = 2 * a * inner;
      return {
        text: `اگر ${formula(`f(x) = (${a}x + ${b})²`)} باشد، مقدار مشتق تابع در ${formula(`x = ${x}`)} چقدر است؟`,
        answer,
        wrong: [2 * inner, inner * inner, a * inner],
        explanation: `طبق قاعده‌ی زنجیری ${formula(`f′(x) = 2 × ${a} × (${a}x + ${b})`)}، پس ${formula(`f′(${x}) = ${2 * a} × ${inner} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'math',
    topics: ['معادله', 'معادلات', 'درجه دو', 'درجه دوم', 'جبر'],
    make() {
      const small = pick(1, 6);
      // At least one more than small, so the roots differ and there is a larger one. Roots 2 and 5
      // give x² − 7x + 10 = 0; with small = 1 the product equals the answer and is dropped as a
      // wrong choice.
      const large = small + pick(1, 6);
      return {
        text: `ریشه‌ی بزرگ‌تر معادله‌ی ${formula(`x² − ${small + large}x + ${small * large} = 0`)} کدام است؟`,
        answer: large,
        wrong: [small, small + large, small * large],
        explanation: `حاصل‌ضرب دو ریشه ${fa(small * large)} و جمعشان ${fa(small + large)} است، پس ریشه‌ها ${fa(small)} و ${fa(large)} هستند.`,
      };
    },
  },
  {
    subject: 'math',
    topics: ['هندسه', 'فیثاغورس', 'مثلث'],
    make() {
      // Only whole-number right triangles, hypotenuse last, so that no root has to be rounded. The
      // map makes a plain array of the readonly tuple for the cast.
      const [a, b, c] = oneOf([
        [3, 4, 5],
        [5, 12, 13],
        [8, 15, 17],
        [7, 24, 25],
      ] as const).map(side => side) as [number, number, number];
      // Enlarging all sides alike keeps the angle right: 3, 4, 5 times 2 gives 6, 8 and 10.
      const scale = pick(1, 4);
      const [one, other, answer] = [a * scale, b * scale, c * scale];
      return {
        text: `در مثلث قائم‌الزاویه‌ای، ضلع‌های زاویه‌ی قائمه ${fa(one)} و ${fa(other)} سانتی‌متر هستند. وتر چند سانتی‌متر است؟`,
        answer,
        wrong: [one + other, answer + scale, other + scale],
        explanation: `طبق قضیه‌ی فیثاغورس ${formula(`${one}² + ${other}² = ${answer * answer} = ${answer}²`)}.`,
      };
    },
  },
  {
    subject: 'math',
    topics: ['دنباله', 'تصاعد'],
    make() {
      const [first, step, count] = [pick(1, 9), pick(2, 6), pick(5, 12)];
      // The first term already counts, hence count − 1 steps: 3 with step 4 and 5 terms ends at
      // 19.
      const last = first + (count - 1) * step;
      // Always whole, because count × (count − 1) is even. Here 5 × (3 + 19) ÷ 2 = 55; the slips
      // count one term too many or too few (74, 36) or forget to halve (110).
      const answer = (count * (first + last)) / 2;
      return {
        text: `در یک دنباله‌ی حسابی، جمله‌ی اول ${fa(first)} و قدرنسبت ${fa(step)} است. مجموع ${fa(count)} جمله‌ی اول چقدر است؟`,
        answer,
        wrong: [answer + last, answer - last, count * (first + last)],
        explanation: `جمله‌ی آخر ${fa(last)} است، پس مجموع می‌شود ${formula(`${count} × (${first} + ${last}) ÷ 2 = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'math',
    topics: ['لگاریتم'],
    make() {
      // The exponent starts at 2, so that answer − 1 is still a positive choice. The largest value
      // is 5 to the power of 5, or 3125.
      const [base, answer] = [pick(2, 5), pick(2, 5)];
      const value = base ** answer;
      return {
        text: `لگاریتم ${fa(value)} در پایه‌ی ${fa(base)} چقدر است؟`,
        answer,
        wrong: [answer + 1, answer - 1, base + answer],
        explanation: `چون ${formula(`${base}${superscript(answer)} = ${value}`)}.`,
      };
    },
  },
  {
    subject: 'phys',
    topics: ['نیرو', 'دینامیک', 'نیوتن', 'شتاب'],
    make() {
      const [mass, answer] = [pick(2, 12), pick(2, 9)];
      // Built from the answer, so the division in the explanation has no remainder: 4 × 3 = 12 N,
      // and 12 ÷ 4 = 3.
      const force = mass * answer;
      return {
        text: `نیروی خالص ${fa(force)} نیوتن به جسمی به جرم ${fa(mass)} کیلوگرم وارد می‌شود. شتاب جسم چند متر بر مجذور ثانیه است؟`,
        answer,
        wrong: [force * mass, force - mass, answer + 1],
        explanation: `${formula(`a = F ÷ m = ${force} ÷ ${mass} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'phys',
    topics: ['انرژی', 'کار و انرژی'],
    make() {
      const [half, speed] = [pick(1, 6), pick(2, 9)];
      // An even mass keeps ½mv² whole: half = 3 and speed = 4 mean 6 kg and 48 J. At speed 2, mass
      // × speed equals the answer and is dropped.
      const [mass, answer] = [2 * half, half * speed * speed];
      return {
        text: `انرژی جنبشی جسمی به جرم ${fa(mass)} کیلوگرم که با تندی ${fa(speed)} متر بر ثانیه حرکت می‌کند، چند ژول است؟`,
        answer,
        wrong: [mass * speed * speed, half * speed, mass * speed],
        explanation: `${formula(`½mv² = ½ × ${mass} × ${speed}² = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'phys',
    topics: ['انرژی', 'کار و انرژی'],
    make() {
      const [mass, height] = [pick(2, 9), pick(2, 12)];
      // Uses the 10 that the text tells the student to take for gravity, so the two must change
      // together. 3 kg at 5 m give 150 J; the slips are 15, 75 and 180.
      const answer = mass * 10 * height;
      return {
        text: `جسمی به جرم ${fa(mass)} کیلوگرم در ارتفاع ${fa(height)} متری زمین است. انرژی پتانسیل گرانشی آن نسبت به زمین چند ژول است؟ (شتاب گرانش را ${fa(10)} متر بر مجذور ثانیه بگیرید.)`,
        answer,
        wrong: [mass * height, answer / 2, answer + 10 * mass],
        explanation: `${formula(`mgh = ${mass} × 10 × ${height} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'phys',
    topics: ['الکتریسیته', 'مدار', 'اهم', 'جریان'],
    make() {
      const [resistance, answer] = [pick(2, 15), pick(2, 9)];
      // Derived from the current, which keeps the quotient whole: 5 Ω × 3 A = 15 V.
      const voltage = resistance * answer;
      return {
        text: `دو سر مقاومتی ${fa(resistance)} اهمی به ولتاژ ${fa(voltage)} ولت وصل است. جریان گذرنده از آن چند آمپر است؟`,
        answer,
        wrong: [voltage * resistance, voltage - resistance, answer + 1],
        explanation: `${formula(`I = V ÷ R = ${voltage} ÷ ${resistance} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'phys',
    topics: ['الکتریسیته', 'مدار', 'توان الکتریکی'],
    make() {
      const [resistance, current] = [pick(3, 12), pick(2, 6)];
      // Equal draws make a slip come true: 3 Ω and 3 A give 27 W, and so does R²I. It is dropped,
      // leaving 9, 18 and the nearby 29.
      const answer = resistance * current * current;
      return {
        text: `از مقاومتی ${fa(resistance)} اهمی جریان ${fa(current)} آمپر می‌گذرد. توان مصرفی آن چند وات است؟`,
        answer,
        wrong: [resistance * current, resistance * resistance * current, 2 * resistance * current],
        explanation: `${formula(`RI² = ${resistance} × ${current}² = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'phys',
    topics: ['حرکت', 'سرعت', 'سینماتیک'],
    make() {
      const [time, answer] = [pick(3, 15), pick(4, 25)];
      // Time times speed, so the quotient is whole: 5 s at 12 m/s make 60 m.
      const distance = time * answer;
      return {
        text: `خودرویی در مسیر مستقیم و بدون تغییر جهت، ${fa(distance)} متر را در ${fa(time)} ثانیه می‌پیماید. سرعت متوسط آن چند متر بر ثانیه است؟`,
        answer,
        wrong: [distance - time, answer + time, 2 * answer],
        explanation: `${formula(`Δx ÷ Δt = ${distance} ÷ ${time} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'chem',
    topics: ['جرم مولی', 'استوکیومتری'],
    make() {
      // Nothing but the substance is random here, so there are as many different problems as
      // substances.
      const { name, symbol, mass, parts } = oneOf(substances);
      return {
        text: `جرم مولی ${name} (${formula(symbol)}) چند گرم بر مول است؟ (${formula('H = 1, C = 12, O = 16')})`,
        answer: mass,
        wrong: [mass + 2, mass - 2, mass + 12, mass + 16],
        explanation: `${formula(`${parts} = ${mass}`)}.`,
      };
    },
  },
  {
    subject: 'chem',
    topics: ['مول', 'استوکیومتری'],
    make() {
      const { name, mass } = oneOf(substances);
      const answer = pick(2, 9);
      // Derived from the moles, so the division is exact: 3 mol of water weigh 18 × 3 = 54 g.
      const grams = mass * answer;
      return {
        text: `${fa(grams)} گرم ${name} چند مول است؟ (جرم مولی: ${fa(mass)} گرم بر مول)`,
        answer,
        wrong: [answer + 1, 2 * answer, grams - mass],
        explanation: `${formula(`${grams} ÷ ${mass} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'chem',
    topics: ['مول', 'استوکیومتری'],
    make() {
      const { name, mass } = oneOf(substances);
      const moles = pick(2, 9);
      // The reverse of the pattern before. For 3 mol of water, 54 g, the slips are adding (21) and
      // counting one mole too many (72) or too few (36).
      const answer = mass * moles;
      return {
        text: `جرم ${fa(moles)} مول ${name} چند گرم است؟ (جرم مولی: ${fa(mass)} گرم بر مول)`,
        answer,
        wrong: [mass + moles, answer + mass, answer - mass],
        explanation: `${formula(`${moles} × ${mass} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'chem',
    topics: ['غلظت', 'محلول', 'مولاریته'],
    make() {
      const [litres, answer] = [pick(2, 6), pick(2, 6)];
      // Derived from the concentration: 3 L at 4 mol/L hold 12 mol, and 12 ÷ 3 is whole again.
      const moles = litres * answer;
      return {
        text: `در ${fa(litres)} لیتر محلول، ${fa(moles)} مول حل‌شونده هست. غلظت محلول چند مول بر لیتر است؟`,
        answer,
        wrong: [moles * litres, moles - litres, moles + litres],
        explanation: `${formula(`M = n ÷ V = ${moles} ÷ ${litres} = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'chem',
    topics: ['اسید', 'اسید و باز', 'pH', 'پی‌اچ'],
    make() {
      // Within 1 to 13 the slip 14 − answer stays positive. At 7 it equals the answer and is
      // dropped, so that 8, 17 and the nearby 9 remain.
      const answer = pick(1, 13);
      return {
        text: `غلظت یون هیدروژن در محلولی ${formula(`10⁻${superscript(answer)}`)} مول بر لیتر است. ${formula('pH')} محلول در دمای ${fa(25)} درجه چقدر است؟`,
        answer,
        wrong: [14 - answer, answer + 1, 10 + answer],
        explanation: `${formula(`pH = −log(10⁻${superscript(answer)}) = ${answer}`)}.`,
      };
    },
  },
  {
    subject: 'chem',
    topics: ['اسید', 'باز', 'اسید و باز', 'pH', 'پی‌اچ'],
    make() {
      const acidity = pick(1, 13);
      // Rests on pH + pOH = 14 at 25 degrees, the temperature named in the text. An acidity of 3
      // gives 11, with 3, 12 and 17 as wrong choices.
      const answer = 14 - acidity;
      return {
        text: `${formula('pH')} محلولی در دمای ${fa(25)} درجه ${fa(acidity)} است. ${formula('pOH')} آن چقدر است؟`,
        answer,
        wrong: [acidity, answer + 1, 14 + acidity],
        explanation: `در این دما ${formula('pH + pOH = 14')}، پس ${formula(`14 − ${acidity} = ${answer}`)}.`,
      };
    },
  },
];

const WRONG_CHOICES = 3;

/**
 * Takes make out of its pattern and calls it bare, so a make must not use this.
 */
export function draftProblem({ make }: ProblemPattern): QuestionDraft {
  const { text, answer, wrong, explanation } = make();
  // Four distinct numbers above the answer, so at least three wrong choices remain for a positive
  // answer, however many slips fall away.
  const near = typeof answer === 'number' ? [answer + 2, answer + 3, answer + 5, answer + 4] : [];
  // Zero and negative numbers would stand out, as the answers here are positive; strings pass
  // unchecked.
  const isUsable = (choice: number | string) => typeof choice === 'string' || choice > 0;
  // Slips come before nearby numbers, and a Set keeps that order, so the cut below prefers slips.
  // Comparison with the answer is on raw values, before fa, so a pattern's answer and wrong
  // choices should be of one type.
  const others = new Set([...wrong, ...near].filter(choice => choice !== answer && isUsable(choice)));
  return {
    text,
    answer: fa(answer),
    wrong: [...others].slice(0, WRONG_CHOICES).map(fa),
    explanation,
  };
}
