/*
 * Makes physics problems with whole-number answers on force, energy, electricity and motion. Where
 * a formula divides, make draws the result and one factor and multiplies them into the given
 * quantity, so the division comes out even. The wrong choices come from confused formulas or near
 * misses; some equal the answer for certain numbers, and draftProblem drops those and fills up
 * with numbers just above the answer.
 */
import { fa } from '../words';
import { formula, pick, type ProblemPattern } from './question-source';

export const physics: ProblemPattern[] = [
  {
    topics: ['نیرو', 'دینامیک', 'نیوتن', 'شتاب'],
    make() {
      // With mass 2 and acceleration 2 the force is 4, and force − mass is 2 again, so that choice
      // is dropped and 4, from answer + 2, fills the gap.
      const [mass, answer] = [pick(2, 12), pick(2, 9)];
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
    topics: ['انرژی', 'کار و انرژی'],
    make() {
      // Drawing half the mass keeps ½mv² whole: half 3 and speed 4 give mass 6 and 48 joules. At
      // speed 2, mass × speed equals the answer.
      const [half, speed] = [pick(1, 6), pick(2, 9)];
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
    topics: ['انرژی', 'کار و انرژی'],
    make() {
      const [mass, height] = [pick(2, 9), pick(2, 12)];
      // The text, the wrong choices and the explanation also use 10 for gravity and must agree
      // with this line.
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
    topics: ['الکتریسیته', 'مدار', 'اهم', 'جریان'],
    make() {
      const [resistance, answer] = [pick(2, 15), pick(2, 9)];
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
    topics: ['الکتریسیته', 'مدار', 'توان الکتریکی'],
    make() {
      const [resistance, current] = [pick(3, 12), pick(2, 6)];
      // At 2 amperes, 2RI equals RI², and where resistance and current are the same number, R²I
      // does too.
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
    topics: ['حرکت', 'سرعت', 'سینماتیک'],
    make() {
      const [time, answer] = [pick(3, 15), pick(4, 25)];
      // Time 5 and speed 5 make answer + time and 2 × answer both 10; the set in draftProblem
      // keeps one of them.
      const distance = time * answer;
      return {
        text: `خودرویی در مسیر مستقیم و بدون تغییر جهت، ${fa(distance)} متر را در ${fa(time)} ثانیه می‌پیماید. سرعت متوسط آن چند متر بر ثانیه است؟`,
        answer,
        wrong: [distance - time, answer + time, 2 * answer],
        explanation: `${formula(`Δx ÷ Δt = ${distance} ÷ ${time} = ${answer}`)}.`,
      };
    },
  },
];
