/*
 * Makes mathematics questions on derivatives, quadratic equations, right triangles, arithmetic
 * sequences and logarithms. Each make call draws small whole numbers, computes the answer from
 * them and derives the wrong answers from typical slips, such as a forgotten factor or term.
 * Equations, triangles and logarithms are built backwards from a known solution, which keeps
 * roots, sides and exponents whole. The explanation reuses the drawn numbers, so it always fits
 * the question.
 */
import { fa } from '../words';
import { formula, oneOf, pick, superscript, type ProblemPattern } from './question-source';

export const mathematics: ProblemPattern[] = [
  {
    topics: ['مشتق', 'حسابان'],
    make() {
      const [a, b, c, x] = [pick(2, 7), pick(2, 9), pick(1, 9), pick(2, 5)];
      // For 3x² + 4x + 5 at x = 2 the answer is 16. The wrong ones are the function's own value
      // 25, then 12 without b, 10 without the factor 2, and 21 with the constant kept.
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
    topics: ['مشتق', 'حسابان'],
    make() {
      // For 2x³ + 5x the answer is 6x² + 5; the wrong ones keep the old power, forget the factor
      // 3, or leave the x on the last term.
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
    topics: ['مشتق', 'حسابان', 'قاعده زنجیری'],
    make() {
      const [a, b, x] = [pick(2, 5), pick(1, 6), pick(1, 4)];
      const inner = a * x + b;
      // With (3x + 1)² at x = 2 the inner value is 7 and the answer 42. Forgetting the inner
      // derivative gives 14, not differentiating gives 49, and losing the factor 2 gives 21.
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
    topics: ['معادله', 'معادلات', 'درجه دو', 'درجه دوم', 'جبر'],
    make() {
      const small = pick(1, 6);
      // Adding at least 1 keeps the roots apart, so there is one larger root. Roots 2 and 5 give
      // x² − 7x + 10 = 0.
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
    topics: ['هندسه', 'فیثاغورس', 'مثلث'],
    years: [8, 12],
    make() {
      const [a, b, c] = oneOf([
        [3, 4, 5],
        [5, 12, 13],
        [8, 15, 17],
        [7, 24, 25],
      ] as const).map(side => side) as [number, number, number];
      const scale = pick(1, 4);
      // Scaling a Pythagorean triple by a whole number keeps the hypotenuse whole: 8, 15, 17
      // doubled is 16, 30, 34, with the wrong answers 46, 36 and 32.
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
    topics: ['دنباله', 'تصاعد'],
    make() {
      const [first, step, count] = [pick(1, 9), pick(2, 6), pick(5, 12)];
      const last = first + (count - 1) * step;
      // The halving leaves no fraction, because count × (count − 1) is even. First term 3, step 2
      // and 5 terms end at 11 and sum to 35; the wrong answers add a term (46), drop one (24) or
      // skip the halving (70).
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
    topics: ['لگاریتم'],
    make() {
      const [base, answer] = [pick(2, 5), pick(2, 5)];
      // Raising the base to the drawn exponent makes the logarithm whole: base 2 and answer 3 show
      // 8, with the wrong answers 4, 2 and 5.
      const value = base ** answer;
      return {
        text: `لگاریتم ${fa(value)} در پایه‌ی ${fa(base)} چقدر است؟`,
        answer,
        wrong: [answer + 1, answer - 1, base + answer],
        explanation: `چون ${formula(`${base}${superscript(answer)} = ${value}`)}.`,
      };
    },
  },
];
