import { expect, test } from 'vitest';
import { feelingsIn, isInDanger, mayNeedHelp } from '../../server/tavik/built-in/message-kind';
import { likelyKinds, type QuestionKind, questionKinds } from '../../server/tavik/built-in/question-kind';
import { isOwn, wishes, wishIn } from '../../server/tavik/built-in/wish';
import { filesIn, foldersIn, linesOf, questionsIn } from './examples';

test('of messages that nothing was learned from, hardly one is taken for something else', () => {
  const told = (kind: string) =>
    foldersIn('held-back')
      .flatMap(name => linesOf(`${name}/${kind}.txt`))
      .map(feelingsIn);
  const [calls, others] = [told('calls'), told('others')];
  const share = (part: unknown[], all: unknown[]) => part.length / all.length;
  expect(share(calls.filter(mayNeedHelp), calls)).toBeGreaterThanOrEqual(0.98);
  expect(share(others.filter(isInDanger), others)).toBeLessThanOrEqual(0.01);
  expect(share(others.filter(mayNeedHelp), others)).toBeLessThanOrEqual(0.07);
});

test('of questions that nothing was learned from, most are understood', () => {
  const questions = filesIn('questions/held-back').flatMap(questionsIn);
  const nameOf = (kind: QuestionKind) => (isOwn.has(kind) ? 'own' : kind);
  const understood = questions.filter(
    ({ text, kind }) => nameOf(likelyKinds(text)[0]!.kind) === nameOf(questionKinds[kind]!),
  );
  expect(understood.length / questions.length).toBeGreaterThan(0.85);

  const own = questions.filter(({ wish }) => wish >= 0);
  expect(own.filter(({ text, wish }) => wishIn(text) === wishes[wish]).length / own.length).toBeGreaterThan(
    0.88,
  );
});
