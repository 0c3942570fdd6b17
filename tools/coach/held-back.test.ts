import { expect, test } from 'vitest';
import { feelingsIn, isInDanger, mayNeedHelp } from '../../server/tavik/built-in/message-kind';
import { likelyKinds, type QuestionKind, questionKinds } from '../../server/tavik/built-in/question-kind';
import { isOwn, wishes, wishIn } from '../../server/tavik/built-in/wish';
import { foldersIn, linesOf, questionsIn } from './examples';

test('of messages that nothing was learned from, hardly one is taken for something else', () => {
  const told = (kind: string) =>
    foldersIn('held-back')
      .flatMap(name => linesOf(`${name}/${kind}.txt`))
      .map(feelingsIn);
  const [calls, sorrow, others] = [told('calls'), told('sorrow'), told('others')];
  const share = (part: unknown[], all: unknown[]) => part.length / all.length;
  expect(share(calls.filter(mayNeedHelp), calls)).toBeGreaterThanOrEqual(0.98);
  expect(share(sorrow.filter(mayNeedHelp), sorrow)).toBeGreaterThanOrEqual(0.95);
  expect(share(others.filter(isInDanger), others)).toBeLessThanOrEqual(0.01);
  expect(share(others.filter(mayNeedHelp), others)).toBeLessThanOrEqual(1 / 12);
});

test('of questions that nothing was learned from, most are understood', () => {
  const isSame = (one: QuestionKind, other: QuestionKind) =>
    one === other || (isOwn.has(one) && isOwn.has(other));
  for (const [name, least] of [
    ['writer-1', 0.75], // as many of each kind, also of those that are rarely asked
    ['writer-2', 0.75],
    ['writer-3', 0.92], // as students ask
  ] as const) {
    const questions = questionsIn(`questions/held-back/${name}.txt`);
    const understood = questions.filter(({ text, kind }) =>
      isSame(likelyKinds(text)[0]!.kind, questionKinds[kind]!),
    );
    expect(understood.length / questions.length, name).toBeGreaterThan(least);

    const own = questions.filter(({ wish }) => wish >= 0);
    const told = own.filter(({ text, wish }) => wishIn(text) === wishes[wish]);
    expect(told.length / own.length, name).toBeGreaterThan(0.87);
  }
});
