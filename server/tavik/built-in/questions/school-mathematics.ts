/*
 * Makes school problems in arithmetic, geometry and algebra, each pattern with the school years it
 * suits. The draws are arranged so that results come out whole, often by drawing the answer first
 * and building the question from it. draftProblem drops wrong choices that equal the answer, and
 * numbers that are zero or less, and keeps the first three. Answers that are text get no extra
 * numbers to fill up, so their lists must always hold three usable choices.
 */
import { fa } from '../words';
import { formula, pick, type ProblemPattern } from './question-source';

/**
 * Euclid's method: (12, 18) becomes (18, 12), (12, 6) and (6, 0), which ends with 6.
 */
const divisor = (one: number, other: number): number => (other ? divisor(other, one % other) : one);
/**
 * Returns text with a typographic minus. As text, negative choices pass the filter in draftProblem
 * that drops numbers not above zero.
 */
const signed = (value: number) => formula(value < 0 ? `−${-value}` : `${value}`);

/** What is learned before the tenth year. */
export const schoolMathematics: ProblemPattern[] = [
  {
    topics: ['جمع', 'جمع و تفریق'],
    years: [1, 3],
    make() {
      // Sums lie between 22 and 98, so answer − 10 stays above zero. For 35 + 27 = 62, the choice
      // 52 is what comes of forgetting to carry.
      const [one, other] = [pick(11, 49), pick(11, 49)];
      const answer = one + other;
      return {
        text: `حاصل ${formula(`${one} + ${other}`)} چند است؟`,
        answer,
        wrong: [answer + 10, answer - 10, answer + 1],
        explanation: `اول یکی‌ها را جمع کن، بعد ده‌تایی‌ها را: ${formula(`${one} + ${other} = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['تفریق', 'جمع و تفریق'],
    years: [1, 4],
    make() {
      // Drawing the result first keeps the difference from going below zero.
      const [answer, taken] = [pick(11, 49), pick(11, 49)];
      return {
        text: `حاصل ${formula(`${answer + taken} − ${taken}`)} چند است؟`,
        answer,
        wrong: [answer + 10, answer - 10, answer + 1],
        explanation: `با جمع امتحان کن: ${formula(`${answer} + ${taken} = ${answer + taken}`)}.`,
      };
    },
  },
  {
    topics: ['ضرب', 'جدول ضرب'],
    years: [3, 6],
    make() {
      // The sum of the two is used only when earlier choices coincide: 7 × 7 gives 56 and 42, then
      // 56 again, so 14 is the third.
      const [one, other] = [pick(3, 9), pick(3, 12)];
      return {
        text: `حاصل ${formula(`${one} × ${other}`)} چند است؟`,
        answer: one * other,
        wrong: [one * (other + 1), one * (other - 1), (one + 1) * other, one + other],
        explanation: `${fa(one)} تا ${fa(other)}تایی می‌شود ${fa(one * other)}.`,
      };
    },
  },
  {
    topics: ['تقسیم', 'باقی‌مانده'],
    years: [4, 6],
    make() {
      const by = pick(5, 9);
      const [times, answer] = [pick(4, 12), pick(1, by - 1)];
      return {
        text: `باقی‌مانده‌ی تقسیم ${fa(by * times + answer)} بر ${fa(by)} چند است؟`,
        answer,
        wrong: [times, by, answer + 1, by - answer],
        explanation: `${formula(`${by} × ${times} = ${by * times}`)} و ${fa(answer)} تا می‌ماند.`,
      };
    },
  },
  {
    topics: ['کسر', 'جمع کسرها'],
    years: [4, 6],
    make() {
      const whole = pick(7, 15);
      const one = pick(2, 3);
      // Keeps one + other at most whole − 2, so that even the wrong choice with sum + 1 is a
      // fraction below 1.
      const other = pick(1, whole - one - 2);
      const sum = one + other;
      return {
        text: `حاصل ${formula(`${one}/${whole} + ${other}/${whole}`)} کدام است؟`,
        answer: formula(`${sum}/${whole}`),
        wrong: [`${sum}/${2 * whole}`, `${sum + 1}/${whole}`, `${sum - 1}/${whole}`].map(formula),
        explanation: 'وقتی مخرج‌ها برابرند، فقط صورت‌ها جمع می‌شوند.',
      };
    },
  },
  {
    topics: ['هندسه', 'مستطیل', 'مساحت'],
    years: [4, 7],
    make() {
      const [width, length] = [pick(3, 8), pick(9, 15)];
      const isArea = pick(0, 1) === 1;
      // Area and perimeter serve as wrong choices for each other, and with these ranges they never
      // coincide: 3 by 9 gives 27 and 24.
      const [area, round] = [width * length, 2 * (width + length)];
      return {
        text: `مستطیلی به طول ${fa(length)} و عرض ${fa(width)} سانتی‌متر داریم. ${isArea ? 'مساحت آن چند سانتی‌متر مربع' : 'محیط آن چند سانتی‌متر'} است؟`,
        answer: isArea ? area : round,
        wrong: [isArea ? round : area, width + length, isArea ? area + width : round + 2],
        explanation: isArea
          ? `مساحت، طول ضرب در عرض است: ${formula(`${length} × ${width} = ${area}`)}.`
          : `محیط، دو برابر جمع طول و عرض است: ${formula(`2 × (${length} + ${width}) = ${round}`)}.`,
      };
    },
  },
  {
    topics: ['هندسه', 'مثلث', 'زاویه'],
    years: [5, 12],
    make() {
      const [one, other] = [pick(20, 80), pick(25, 85)];
      // The two angles add up to 165 at most, so at least 15 degrees are left. 40 and 50 leave 90,
      // and there one + other, also 90, is dropped.
      const answer = 180 - one - other;
      return {
        text: `دو زاویه‌ی مثلثی ${fa(one)} و ${fa(other)} درجه‌اند. زاویه‌ی سوم چند درجه است؟`,
        answer,
        wrong: [one + other, answer + 10, 200 - answer],
        explanation: `جمع زاویه‌های هر مثلث ${fa(180)} درجه است.`,
      };
    },
  },
  {
    topics: ['هندسه', 'چندضلعی', 'زاویه'],
    years: [8, 12],
    make() {
      const sides = pick(5, 12);
      // A pentagon has 540 degrees, against 900, 720 and 360 as wrong choices. The last would
      // equal the answer only at three sides.
      const answer = 180 * (sides - 2);
      return {
        text: `مجموع زاویه‌های داخلی یک ${fa(sides)}ضلعی محدب چند درجه است؟`,
        answer,
        wrong: [180 * sides, 180 * (sides - 1), 90 * sides - 90],
        explanation: `${formula(`180 × (${sides} − 2) = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['هندسه', 'مثلث', 'مساحت'],
    years: [5, 12],
    make() {
      // An even base keeps half the product whole.
      const [base, height] = [2 * pick(3, 9), pick(4, 15)];
      const answer = (base * height) / 2;
      return {
        text: `مساحت مثلثی با قاعده‌ی ${fa(base)} و ارتفاع ${fa(height)} سانتی‌متر چند سانتی‌متر مربع است؟`,
        answer,
        wrong: [base * height, base + height, answer + base],
        explanation: `نصف قاعده ضرب در ارتفاع: ${formula(`${base} × ${height} ÷ 2 = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['درصد'],
    years: [6, 9],
    make() {
      // The product is a multiple of 200, so the answer is whole: 30 percent of 80 is 24. At 50
      // percent, whole − answer equals the answer and is dropped.
      const [share, whole] = [10 * pick(1, 9), 20 * pick(2, 15)];
      const answer = (share * whole) / 100;
      return {
        text: `${fa(share)} درصد ${fa(whole)} چند است؟`,
        answer,
        wrong: [answer + 10, whole - answer, answer * 2],
        explanation: `${formula(`${share} × ${whole} ÷ 100 = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['عدد صحیح', 'عددهای صحیح'],
    years: [7, 9],
    make() {
      const [one, other] = [pick(3, 20), pick(3, 20)];
      // Equal numbers give 0, and its negative is written 0 too, so that choice drops out and the
      // other three remain: for 5 and 5 these are 10, −10 and 1.
      const answer = other - one;
      return {
        text: `حاصل ${formula(`(−${one}) + ${other}`)} کدام است؟`,
        answer: signed(answer),
        wrong: [-answer, one + other, -one - other, answer + 1].map(signed),
        explanation: `از ${formula(`−${one}`)} به اندازه‌ی ${fa(other)} به راست برو.`,
      };
    },
  },
  {
    topics: ['توان'],
    years: [7, 9],
    make() {
      // 2 to the power 2 equals 2 × 2, so there the first wrong choice drops out.
      const [base, power] = [pick(2, 5), pick(2, 4)];
      const answer = base ** power;
      return {
        text: `${fa(base)} به توان ${fa(power)} چند است؟`,
        answer,
        wrong: [base * power, base ** (power + 1), answer + base],
        explanation: `${formula(`${Array.from({ length: power }, () => base).join(' × ')} = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['معادله', 'معادلات', 'جبر'],
    years: [7, 10],
    make() {
      const [factor, answer, more] = [pick(2, 9), pick(2, 12), pick(1, 20)];
      return {
        text: `جواب معادله‌ی ${formula(`${factor}x + ${more} = ${factor * answer + more}`)} کدام است؟`,
        answer,
        wrong: [factor * answer, answer + more, answer + 1],
        explanation: `${formula(`${factor}x = ${factor * answer}`)}، پس ${formula(`x = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['ب.م.م', 'شمارنده', 'بخش‌پذیری'],
    years: [6, 9],
    make() {
      const shared = pick(2, 9);
      const [one, other] = [shared * pick(2, 5), shared * pick(6, 9)];
      // The two numbers may have more in common than shared, so the divisor is worked out anew: 3
      // × 4 and 3 × 6 give 12 and 18, with 6. Their difference is also 6 here and is dropped.
      const answer = divisor(one, other);
      return {
        text: `بزرگ‌ترین شمارنده‌ی مشترک ${fa(one)} و ${fa(other)} کدام است؟`,
        answer,
        wrong: [(one * other) / answer, other - one, 1, answer + 1],
        explanation: `هر دو بر ${fa(answer)} بخش‌پذیرند، و بر هیچ عدد بزرگ‌تری نه.`,
      };
    },
  },
];
