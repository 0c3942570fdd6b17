/*
 * Decides whether prose about a report may stand, by comparing the numbers written in it with
 * those that the figures can yield. The figures are expanded once into a set of plausible values,
 * and the function handed back looks up the numbers of each text in that set. Both sides are read
 * by the same digit parser, so a Persian and a Latin spelling of one number match.
 */
import { toLatinDigits } from '#contract/rules/digits';
import { daysBetween } from './built-in/words';
import type { ReportFigures } from './report-figures';

/**
 * A separator is dropped when three digits follow, so "1,250" is read as 1250. Signs are not read:
 * "-20" gives 20, which is why the amounts below are made absolute.
 */
const numbersIn = (text: string) =>
  (
    toLatinDigits(text)
      .replaceAll('٫', '.')
      .replace(/[٬,](?=\d{3})/g, '')
      .match(/\d+(?:\.\d+)?/g) ?? []
  ).map(Number);

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
/**
 * A whole of zero gives no share at all, which keeps NaN and Infinity out of the set.
 */
const percent = (part: number, whole: number) => (whole ? [(100 * part) / whole] : []);

/** What can be said about the figures in numbers: themselves, in hours too, and their shares. */
function numbersOf(figures: ReportFigures): Set<number> {
  const { minutes, previousMinutes, studyDays, days, subjects, rhythm, today } = figures;
  const parts = [...subjects.map(subject => subject.minutes), ...rhythm.map(({ value }) => value)];
  const amounts = [
    ...numbersIn(JSON.stringify(figures)),
    ...percent(minutes - previousMinutes, previousMinutes),
    ...percent(studyDays, days),
    ...parts.flatMap(part => percent(part, minutes)),
    ...subjects.flatMap(({ tests, correctTests }) => percent(correctTests, tests)),
    ...subjects.map(({ lastDay }) => daysBetween(lastDay, today)),
    ...[days - studyDays, Math.abs(minutes - previousMinutes), sum(subjects.map(({ tests }) => tests))],
  ].map(Math.abs);
  // Each amount is also taken as minutes. 185 adds 3 for the hours, 3.1 for the hours with one
  // decimal, and 5 for the minutes left over.
  return new Set(
    amounts.flatMap(amount => [
      ...[amount, Math.round(amount), Math.floor(amount), Math.round(10 * amount) / 10],
      ...[
        Math.floor(amount / 60),
        Math.round(amount / 60),
        Math.round(amount / 6) / 10,
        Math.round(amount) % 60,
      ],
    ]),
  );
}

/** Tells whether every number in a text comes from the figures. */
export function onlyNumbersOf(figures: ReportFigures): (...texts: string[]) => boolean {
  const known = numbersOf(figures);
  return (...texts) => numbersIn(texts.join(' ')).every(number => known.has(number));
}
