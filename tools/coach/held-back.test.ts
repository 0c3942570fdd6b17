import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { feelingsIn, isInDanger, mayNeedHelp } from '../../server/tavik/built-in/message-kind';

test('of messages that nothing was learned from, hardly one is taken for something else', () => {
  const folder = new URL('held-back/', import.meta.url);
  const told = (kind: string) =>
    readdirSync(folder)
      .flatMap(name => readFileSync(new URL(`${name}/${kind}.txt`, folder), 'utf8').split('\n'))
      .filter(Boolean)
      .map(feelingsIn);
  const [calls, others] = [told('calls'), told('others')];
  const share = (part: unknown[], all: unknown[]) => part.length / all.length;
  expect(share(calls.filter(mayNeedHelp), calls)).toBeGreaterThanOrEqual(0.98);
  expect(share(others.filter(isInDanger), others)).toBeLessThanOrEqual(0.01);
  expect(share(others.filter(mayNeedHelp), others)).toBeLessThanOrEqual(0.05);
});
