/*
 * Builds Persian chemistry questions on molar mass, conversion between grams and moles,
 * concentration, and pH with pOH. A call to make draws fresh values and returns the text, the
 * answer, wrong answers that mimic common slips, and an explanation with the same numbers worked
 * out. Where the pupil has to divide, the quotient is drawn first and the given quantity is
 * multiplied up from it, so answers stay whole. Nothing is kept between calls.
 */
import { fa } from '../words';
import { formula, oneOf, pick, superscript, type ProblemPattern } from './question-source';

/**
 * Keep mass equal to the sum in parts, because the explanation prints both as one equation: for
 * glucose 72 + 12 + 96 = 180. The molar mass question quotes atomic masses for H, C and O only, so
 * a substance with another element needs that text extended.
 */
const substances = [
  { name: 'آب', symbol: 'H₂O', mass: 18, parts: '2 × 1 + 16' },
  { name: 'کربن دی‌اکسید', symbol: 'CO₂', mass: 44, parts: '12 + 2 × 16' },
  { name: 'متان', symbol: 'CH₄', mass: 16, parts: '12 + 4 × 1' },
  { name: 'گلوکز', symbol: 'C₆H₁₂O₆', mass: 180, parts: '6 × 12 + 12 × 1 + 6 × 16' },
  { name: 'اتانول', symbol: 'C₂H₆O', mass: 46, parts: '2 × 12 + 6 × 1 + 16' },
  { name: 'هیدروژن پراکسید', symbol: 'H₂O₂', mass: 34, parts: '2 × 1 + 2 × 16' },
] as const;

export const chemistry: ProblemPattern[] = [
  {
    topics: ['جرم مولی', 'استوکیومتری'],
    make() {
      // The wrong answers are off by two hydrogens, one carbon or one oxygen: water with 18 gets
      // 20, 16, 30 and 34.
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
    topics: ['مول', 'استوکیومتری'],
    make() {
      const { name, mass } = oneOf(substances);
      const answer = pick(2, 9);
      // Multiplying back from the drawn answer keeps the division whole: 5 moles of methane give
      // 80 grams, beside the wrong answers 6, 10 and 64.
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
    topics: ['مول', 'استوکیومتری'],
    make() {
      const { name, mass } = oneOf(substances);
      const moles = pick(2, 9);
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
    topics: ['غلظت', 'محلول', 'مولاریته'],
    make() {
      const [litres, answer] = [pick(2, 6), pick(2, 6)];
      // With 3 litres and an answer of 4 the text gives 12 moles, and the wrong answers are 36, 9
      // and 15.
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
    topics: ['اسید', 'اسید و باز', 'pH', 'پی‌اچ'],
    make() {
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
    topics: ['اسید', 'باز', 'اسید و باز', 'pH', 'پی‌اچ'],
    make() {
      const acidity = pick(1, 13);
      // The sum of 14 holds at the 25 degrees named in the text. A pH of 3 gives 11, beside 3, 12
      // and 17.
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
