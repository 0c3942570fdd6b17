import { formulaSheet, type Subject } from '#contract/rules/formula-sheet';
import { shuffled } from '../../exam-question';
import { legend, otherNamesOf } from '../formulas';
import { formula, type ProblemPattern } from './question-source';

/** There are too few formulas of biology to choose between. */
const otherReactions = ['C₆H₁₂O₆ → 2C₂H₅OH + 2CO₂', '2H₂ + O₂ → 2H₂O', 'CO₂ + H₂O → H₂CO₃'];

/** Each asks for a formula of the sheet among others of its subject. */
export const formulaQuestions = (subject: Subject): ProblemPattern[] => {
  const entries = formulaSheet.filter(({ cat }) => cat === subject);
  return entries.map(entry => ({
    topics: [entry.name, ...otherNamesOf(entry.name)],
    make() {
      const others = entries.filter(other => other !== entry).map(other => other.formula);
      return {
        text: `کدام رابطه «${entry.name}» را نشان می‌دهد؟`,
        answer: formula(entry.formula),
        wrong: [...shuffled(others), ...otherReactions].map(formula),
        explanation: legend(entry.desc),
      };
    },
  }));
};
