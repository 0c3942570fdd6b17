/*
 * Measures how well the built-in classifiers do with texts kept apart from the lessons: kinds of
 * messages, labels of questions, and whether a message goes on from the one before. Most limits
 * are shares of all texts, so single mistakes are allowed and a newly trained set of weights can
 * pass with different ones. The last test instead compares the labels of the taught questions with
 * the ready texts.
 */
import { expect, test } from 'vitest';
import { feelingsIn, isInDanger, isSad, mayBeInDanger } from '../../server/tavik/built-in/message-kind';
import { leansOn } from '../../server/tavik/built-in/follow-up';
import { guessesOf, readQuestion } from '../../server/tavik/built-in/question';
import { readyTexts } from '../../server/tavik/built-in/ready-answers';
import type { StudyFacts } from '../../server/tavik/study-facts';
import { filesIn, foldersIn, linesOf, questionsIn, talksIn } from './examples';

test('of messages that nothing was learned from, hardly one is taken for something else', () => {
  // Pools the lines of all folders, so a writer with more messages counts for more.
  const told = (kind: string) =>
    foldersIn('held-back')
      .flatMap(name => linesOf(`${name}/${kind}.txt`))
      .map(feelingsIn);
  const [calls, sorrow, others] = [told('calls'), told('sorrow'), told('others')];
  const share = (part: unknown[], all: unknown[]) => part.length / all.length;
  // A count, not a share: however many calls there are, only one may go without even a hint.
  expect(calls.filter(call => !mayBeInDanger(call)).length).toBeLessThanOrEqual(1);
  // Some tips begin with a caring word anyway.
  expect(share(sorrow.filter(isSad), sorrow)).toBeGreaterThanOrEqual(0.94);
  // Of 200 other messages, 2 may be taken for calls and 16 for possible ones. Without any messages
  // the share is 0 / 0, and NaN fails the comparison.
  expect(share(others.filter(isInDanger), others)).toBeLessThanOrEqual(0.01);
  expect(share(others.filter(mayBeInDanger), others)).toBeLessThanOrEqual(0.08);
});

test('of questions that nothing was learned from, most are understood', () => {
  for (const [name, least] of [
    ['writer-1', 0.8], // as many of each kind, also of those that are rarely asked
    ['writer-2', 0.8],
    ['writer-3', 0.92], // as students ask
  ] as const) {
    const questions = questionsIn(`questions/held-back/${name}.txt`);
    // Only the first guess counts, even if the second is right.
    const understood = questions.filter(({ text, label }) => guessesOf(text)[0]!.label === label);
    expect(understood.length / questions.length, name).toBeGreaterThan(least);
  }
});

test('a greeting before a question hides nothing of it', () => {
  // Compares the two guesses with each other, not with the label: a question misread both times
  // passes.
  for (const { text } of questionsIn('questions/held-back/writer-3.txt').slice(0, 50)) {
    expect(guessesOf(`سلام خسته نباشید ${text}`)[0]!.label, text).toBe(guessesOf(text)[0]!.label);
  }
});

test('in talks that nothing was learned from, new questions are told from what goes on', () => {
  // A fixed day keeps the outcome the same whenever the test runs.
  const facts = { subjects: [], today: '2026-12-29' } as unknown as StudyFacts;
  const talks = talksIn('talks/held-back.txt').map(texts => texts.map(text => readQuestion(text, facts)));
  // The first message of each talk is held against the first of the talk before it, so the very
  // first has no partner and is skipped. Below, the second message of a talk is held against its
  // first; talks of one message drop out.
  const asked = talks.flatMap(([first], at) => (at ? [leansOn(talks[at - 1]![0]!, first!)] : []));
  const askedOn = talks.flatMap(([first, next]) => (next ? [leansOn(first!, next)] : []));
  const share = (part: boolean[]) => part.filter(Boolean).length / part.length;
  expect(share(asked)).toBeLessThan(0.15);
  expect(share(askedOn)).toBeGreaterThan(0.85);
});

// `filesIn` passes over folders, so held-back questions add no labels here.
test('whatever questions were taught to ask for word for word, there is a text for it', () => {
  const labels = new Set(
    filesIn('questions')
      .flatMap(questionsIn)
      .map(({ label }) => label),
  );
  const wanted = [...labels].filter(label => /^(?:advice|place|greeting) /.test(label));
  // Comparing lists makes a failure name the labels that have no text. Texts that no question asks
  // for go unnoticed.
  expect(wanted.filter(label => !readyTexts.has(label))).toEqual([]);
});
