/*
 * Builds exercises on averages, medians, spread and chance, with newly drawn numbers each time
 * make() runs. The draws are arranged so that the answer comes out whole, either by fixing the
 * answer first and fitting the data to it or by limiting what may be drawn. The same numbers then
 * feed the question, the wrong choices and the worked explanation, so a changed range affects all
 * three. The patterns share only the small helpers and the table of deviations, and keep no state
 * between calls.
 */
import { shuffled } from '../../exam-question';
import { fa } from '../words';
import { formula, oneOf, pick, type ProblemPattern } from './question-source';

const sum = (numbers: readonly number[]) => numbers.reduce((total, each) => total + each, 0);
const list = (numbers: readonly number[]) => numbers.map(fa).join('، ');
/**
 * The draws are independent, so a number may occur twice.
 */
const numbersFrom = (count: number, from: number, to: number) =>
  Array.from({ length: count }, () => pick(from, to));

/** Differences from the average, with a whole number as their variance. */
const deviations = [
  [-2, -1, 0, 1, 2],
  [-4, -2, 0, 2, 4],
  [-3, -1, 1, 3],
  [-2, -2, 2, 2],
  [-3, -3, 3, 3],
  [-4, 0, 0, 4],
  [-6, -2, 2, 6],
];

export const statistics: ProblemPattern[] = [
  {
    topics: ['آمار', 'میانگین'],
    years: [6, 12],
    make() {
      // The average is fixed first and the fifth number makes up the missing total. With 10 as the
      // average and 4, 12, 9 and 16 drawn, the sum is 41 and the last number is 50 − 41 = 9.
      const answer = pick(8, 18);
      const others = numbersFrom(4, answer - 6, answer + 6);
      const last = 5 * answer - sum(others);
      // Four high draws can push the last number to zero or below: 16, 15, 14 and 13 would need
      // −8. Five neighbours around the answer then replace them, with the same average.
      const numbers = last > 0 ? [...others, last] : [answer - 2, answer - 1, answer, answer + 1, answer + 2];
      // The median serves as a wrong choice. Sorting a copy keeps the order in which the question
      // lists the data.
      const middle = [...numbers].sort((one, other) => one - other)[2]!;
      return {
        text: `میانگین داده‌های ${list(numbers)} کدام است؟`,
        answer,
        wrong: [middle, answer + 1, answer - 1, answer + 2],
        explanation: `جمع داده‌ها ${fa(sum(numbers))} و تعدادشان ۵ است: ${formula(`${sum(numbers)} ÷ 5 = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['آمار', 'میانه'],
    make() {
      const start = pick(3, 20);
      const sorted = [start];
      // Steps of at least 1 make the seven numbers distinct and rising, so index 3 is the one
      // median.
      for (let i = 0; i < 6; i++) sorted.push(sorted[i]! + pick(1, 5));
      let numbers = shuffled(sorted);
      // The number in the middle of the unsorted list is offered as a wrong choice, so it must not
      // be the median. The loop can end because no other number equals sorted[3].
      while (numbers[3] === sorted[3]) numbers = shuffled(sorted);
      return {
        text: `میانه‌ی داده‌های ${list(numbers)} کدام است؟`,
        answer: sorted[3]!,
        wrong: [numbers[3]!, sorted[2]!, sorted[4]!, sorted[5]!],
        explanation: `داده‌ها را مرتب کن: ${list(sorted)}. عدد وسط میانه است.`,
      };
    },
  },
  {
    topics: ['آمار', 'دامنه تغییرات'],
    make() {
      // The three ranges don't overlap, so the first draw is the one smallest number and the
      // second the one largest, whatever the other four are.
      const numbers = shuffled([pick(2, 9), pick(30, 45), ...numbersFrom(4, 10, 29)]);
      const [least, most] = [Math.min(...numbers), Math.max(...numbers)];
      return {
        text: `دامنه‌ی تغییرات داده‌های ${list(numbers)} چقدر است؟`,
        answer: most - least,
        wrong: [most, Math.abs(numbers.at(-1)! - numbers[0]!), most + least, most - least + 1],
        explanation: `دامنه فاصله‌ی کوچک‌ترین و بزرگ‌ترین داده است: ${formula(`${most} − ${least} = ${most - least}`)}.`,
      };
    },
  },
  {
    topics: ['آمار', 'واریانس', 'انحراف معیار'],
    make() {
      const average = pick(8, 20);
      // Each row of deviations adds up to zero, which keeps the drawn average true for the data.
      // With average 10 and steps −3, −1, 1, 3 the data are 7, 9, 11, 13, the squares add up to 20
      // and the variance is 20 ÷ 4 = 5. A new row must also add up to zero.
      const steps = oneOf(deviations);
      const squares = sum(steps.map(step => step * step));
      const answer = squares / steps.length;
      return {
        text: `واریانس جامعه‌ای با داده‌های ${list(shuffled(steps.map(step => average + step)))} کدام است؟`,
        answer,
        wrong: [squares, average, answer + 1, 2 * answer],
        explanation: `میانگین ${fa(average)} است. جمع مجذور فاصله‌ها از آن ${fa(squares)} می‌شود که باید بر تعداد داده‌ها تقسیم شود: ${formula(`${squares} ÷ ${steps.length} = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['آمار', 'انحراف معیار'],
    make() {
      const [deviation, factor, added] = [pick(2, 6), pick(2, 5), pick(1, 9)];
      // Only the factor counts, since adding a constant moves all data alike. For 3, 2 and 5 the
      // answer is 6; the wrong choices add the 5 (11) or square the factor (12).
      const answer = deviation * factor;
      return {
        text: `انحراف معیار داده‌هایی ${fa(deviation)} است. اگر هر داده را در ${fa(factor)} ضرب و بعد با ${fa(added)} جمع کنیم، انحراف معیار چند می‌شود؟`,
        answer,
        wrong: [answer + added, deviation, deviation * factor * factor, deviation + added],
        explanation: `جمع با یک عدد ثابت، فاصله‌ها را عوض نمی‌کند؛ ضرب همه‌ی فاصله‌ها را چند برابر می‌کند: ${formula(`${deviation} × ${factor} = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['آمار', 'میانگین'],
    make() {
      const [count, average] = [pick(3, 5), pick(10, 14)];
      // Short for (count + 1) × (average + 1) − count × average. Four grades averaging 12 make 48,
      // five averaging 13 make 65, and the difference 17 is 12 + 4 + 1. The ranges keep it within
      // 20, the top school grade in Iran.
      const answer = average + count + 1;
      return {
        text: `میانگین ${fa(count)} نمره‌ی دانش‌آموزی ${fa(average)} است. نمره‌ی بعدی‌اش باید چند باشد تا میانگینش ${fa(average + 1)} شود؟`,
        answer,
        wrong: [average + 1, average + 2, answer - 1],
        explanation: `جمع نمره‌ها باید از ${formula(`${count} × ${average} = ${count * average}`)} به ${formula(`${count + 1} × ${average + 1} = ${(count + 1) * (average + 1)}`)} برسد.`,
      };
    },
  },
  {
    topics: ['احتمال', 'تاس'],
    years: [8, 12],
    make() {
      const total = pick(2, 12);
      // A total of 7 has six ways, and each step away from it loses one. For 9 that gives 6 − 2 =
      // 4, matching a first die from 3 to 6.
      const answer = 6 - Math.abs(7 - total);
      return {
        text: `دو تاس متفاوت را با هم می‌اندازیم. در چند حالت از ۳۶ حالت، جمع دو عدد ${fa(total)} می‌شود؟`,
        answer,
        wrong: [answer + 1, answer - 1, total, 6],
        explanation: `عدد تاس اول می‌تواند از ${fa(Math.max(1, total - 6))} تا ${fa(Math.min(6, total - 1))} باشد و تاس دوم با آن معلوم می‌شود.`,
      };
    },
  },
  {
    topics: ['احتمال'],
    make() {
      // These totals divide 100, so every percentage is whole. With 7 red of 20 the answer is 35,
      // and one bead is worth 5, which gives the near misses 40 and 30.
      const all = oneOf([10, 20, 25, 50]);
      const red = pick(1, all - 1);
      const [answer, unit] = [(100 * red) / all, 100 / all];
      return {
        text: `در کیسه‌ای ${fa(red)} مهره‌ی قرمز و ${fa(all - red)} مهره‌ی آبی است. یک مهره را بدون نگاه‌کردن بیرون می‌آوریم. احتمال قرمزبودن آن چند درصد است؟`,
        answer,
        wrong: [100 - answer, red, answer + unit, answer - unit],
        explanation: `${fa(red)} مهره از ${fa(all)} مهره قرمز است، یعنی ${fa(answer)} درصد.`,
      };
    },
  },
];
