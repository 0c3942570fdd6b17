/*
 * Builds trigonometry exercises: exact values of known angles, one ratio derived from another,
 * degrees to radians, and a ladder against a wall. Ratios are kept as text rather than numbers, so
 * that roots and fractions stay exact and can be shown as they are. valueOf reduces an angle to
 * its acute partner, looks that up in the tables and adds the sign of the quarter. The first
 * exercise uses it for both the answer and the explanation.
 */
import { shuffled } from '../../exam-question';
import { fa } from '../words';
import { formula, oneOf, pick, type ProblemPattern } from './question-source';

/** By degrees. */
const sines = new Map([
  [0, '0'],
  [30, '1/2'],
  [45, '√2/2'],
  [60, '√3/2'],
  [90, '1'],
]);
/**
 * There is no entry for 90, where the tangent is undefined.
 */
const tangents = new Map([
  [0, '0'],
  [30, '√3/3'],
  [45, '1'],
  [60, '√3'],
]);
/**
 * Zero takes no sign. The sign is the true minus character, not a hyphen, and the first exercise
 * recognises negative answers by that same character.
 */
const negative = (value: string) => (value === '0' ? value : `−${value}`);

/** The angle between the ray and the horizontal axis. */
const acuteOf = (angle: number) => Math.min(angle % 180, 180 - (angle % 180));
const quarters = ['اول', 'دوم', 'سوم', 'چهارم'];

/**
 * Expects an angle from 0 to below 360 whose acute partner is in the tables; the lookups assert
 * that they find something. For sin 210° the partner is 30 and the quarter, counted from 0, is 2,
 * so 1/2 becomes −1/2.
 */
function valueOf(name: 'sin' | 'cos' | 'tan', angle: number): string {
  const acute = acuteOf(angle);
  const quarter = Math.floor(angle / 90);
  if (name === 'sin') return quarter < 2 ? sines.get(acute)! : negative(sines.get(acute)!);
  if (name === 'cos') {
    // The cosine is the sine of the complement, so no third table is needed: cos 120° has the
    // partner 60, reads the sine of 30 and turns negative in the second quarter.
    const value = sines.get(90 - acute)!;
    return quarter === 0 || quarter === 3 ? value : negative(value);
  }
  // The tangent is positive in the first and third quarters, which are 0 and 2 here.
  return quarter % 2 === 0 ? tangents.get(acute)! : negative(tangents.get(acute)!);
}

/**
 * Multiples of 90 are left out: they lie on an axis, in no quarter, and some have no tangent.
 */
const angles = [30, 45, 60, 120, 135, 150, 210, 225, 240, 300, 315, 330];
/**
 * Opposite, adjacent, hypotenuse. Swapped legs are separate rows because they give another sine:
 * 3/5 or 4/5.
 */
const triangles = [
  [3, 4, 5],
  [4, 3, 5],
  [5, 12, 13],
  [12, 5, 13],
  [8, 15, 17],
  [15, 8, 17],
  [7, 24, 25],
  [24, 7, 25],
] as const;

/**
 * The texts are typed by hand as degrees/180 in lowest terms, so 150 gives 5π/6. A new row must
 * keep to that, since the explanation sets both side by side.
 */
const radians: [degrees: number, text: string][] = [
  [30, 'π/6'],
  [45, 'π/4'],
  [60, 'π/3'],
  [90, 'π/2'],
  [120, '2π/3'],
  [135, '3π/4'],
  [150, '5π/6'],
  [210, '7π/6'],
  [225, '5π/4'],
  [240, '4π/3'],
  [270, '3π/2'],
  [300, '5π/3'],
  [315, '7π/4'],
  [330, '11π/6'],
];

export const trigonometry: ProblemPattern[] = [
  {
    topics: ['مثلثات', 'نسبت‌های مثلثاتی', 'سینوس', 'کسینوس', 'تانژانت'],
    make() {
      const name = oneOf(['sin', 'cos', 'tan'] as const);
      const angle = oneOf(angles);
      const answer = valueOf(name, angle);
      // Zero is dropped because it has no opposite, and both signs would give the same text.
      const values = [...(name === 'tan' ? tangents : sines).values()].filter(value => value !== '0');
      // The right size with the wrong sign goes first among the wrong choices, ahead of the
      // shuffled rest.
      const opposite = answer.startsWith('−') ? answer.slice(1) : negative(answer);
      const others = shuffled(values.flatMap(value => [value, negative(value)]));
      const acute = acuteOf(angle);
      return {
        text: `مقدار ${formula(`${name} ${angle}°`)} کدام است؟`,
        answer: formula(answer),
        wrong: [opposite, ...others].map(formula),
        explanation:
          angle < 90
            ? `${formula(`${name} ${angle}° = ${answer}`)} از نسبت‌های زاویه‌های معروف است.`
            : `این زاویه در ربع ${quarters[Math.floor(angle / 90)]!} است و با محور افقی ${fa(acute)} درجه می‌سازد. ${formula(`${name} ${acute}° = ${valueOf(name, acute)}`)} است و ${formula(name)} در این ربع ${answer.startsWith('−') ? 'منفی' : 'مثبت'} است.`,
      };
    },
  },
  {
    topics: ['مثلثات', 'نسبت‌های مثلثاتی', 'سینوس', 'کسینوس', 'تانژانت'],
    make() {
      const [opposite, adjacent, hypotenuse] = oneOf(triangles);
      // The sine is positive for acute and obtuse angles alike, so the question must say which it
      // is. With 3, 4, 5 and an obtuse angle, the cosine is −4/5 and the wrong choices are 4/5,
      // 3/4 and −3/4.
      const isObtuse = pick(0, 1) === 1;
      const name = oneOf(['cos', 'tan'] as const);
      const value = name === 'cos' ? `${adjacent}/${hypotenuse}` : `${opposite}/${adjacent}`;
      const other = name === 'cos' ? `${opposite}/${adjacent}` : `${adjacent}/${opposite}`;
      const answer = isObtuse ? negative(value) : value;
      return {
        text: `اگر ${formula(`sin θ = ${opposite}/${hypotenuse}`)} و ${formula('θ')} ${isObtuse ? 'منفرجه' : 'حاده'} باشد، ${formula(`${name} θ`)} کدام است؟`,
        answer: formula(answer),
        wrong: [
          isObtuse ? value : negative(value),
          other,
          negative(other), // two of each sign, so that the sign alone tells nothing
        ].map(formula),
        explanation: `ضلع‌های مثلث ${fa(opposite)}، ${fa(adjacent)} و ${fa(hypotenuse)} هستند، پس اندازه‌اش ${formula(value)} است. ${formula(name)} برای زاویه‌ی ${isObtuse ? 'منفرجه منفی' : 'حاده مثبت'} است.`,
      };
    },
  },
  {
    topics: ['مثلثات', 'رادیان'],
    make() {
      const [degrees, answer] = oneOf(radians);
      // Nearest angles come first: for 90 these are 60 and 120. The filter makes a new array, so
      // sorting leaves the shared table in order.
      const others = radians
        .filter(([other]) => other !== degrees)
        .sort(([one], [other]) => Math.abs(one - degrees) - Math.abs(other - degrees));
      return {
        text: `${fa(degrees)} درجه چند رادیان است؟`,
        answer: formula(answer),
        wrong: others.map(([, text]) => formula(text)),
        explanation: `هر ${fa(180)} درجه ${formula('π')} رادیان است: ${formula(`${degrees}/180 × π = ${answer}`)}.`,
      };
    },
  },
  {
    topics: ['مثلثات'],
    make() {
      // Both variants come to half the ladder, as sin 30° and cos 60° are both 1/2. A ladder of 10
      // metres gives 5 either way.
      const half = pick(2, 15);
      const isHeight = pick(0, 1) === 1;
      return {
        text: `نردبانی به طول ${fa(2 * half)} متر به دیوار قائمی تکیه دارد و با زمین زاویه‌ی ${fa(isHeight ? 30 : 60)} درجه می‌سازد. ${isHeight ? 'بالای نردبان در ارتفاع چند متری است' : 'پای نردبان چند متر از دیوار فاصله دارد'}؟`,
        answer: half,
        wrong: [2 * half, half + 1, half - 1, 4 * half],
        explanation: isHeight
          ? formula(`${2 * half} × sin 30° = ${half}`)
          : formula(`${2 * half} × cos 60° = ${half}`),
      };
    },
  },
];
