/*
 * Checks the written legal documents themselves rather than code: their numbering, their links and
 * their spacing. Each test runs once per document, and `runsOf` flattens a document's blocks into
 * runs of inline items for the last two.
 */
import { expect, test } from 'vitest';
import { toPersianDigits } from '#contract/rules/digits';
import { legalDocs } from './legal-docs';
import type { InlineItem, LegalDoc } from './legal-document';
import { legalPaths } from './legal-tables';

const docs = Object.values(legalDocs);
/**
 * A paragraph yields one run, a list one run per entry.
 */
const runsOf = (doc: LegalDoc): InlineItem[][] =>
  doc.clauses.flatMap(({ blocks }) => blocks.flatMap(block => ('p' in block ? [block.p] : block.ul)));

test.each(docs)('$key counts its clauses without a gap and names each once', ({ key, path, clauses }) => {
  expect(path).toBe(legalPaths[key]);
  // Numbers start at 1 and follow the order of the clauses: three clauses must give 1, 2, 3.
  expect(clauses.map(({ no }) => no)).toEqual(clauses.map((_, index) => index + 1));
  expect(new Set(clauses.map(({ id }) => id)).size).toBe(clauses.length);
});

test.each(docs)('$key links only to documents and clauses that are there, by their right number', doc => {
  for (const item of runsOf(doc).flat()) {
    // Plain strings and items without `to` are no links; outside addresses can't be checked here.
    if (typeof item === 'string' || !('to' in item) || item.to.startsWith('http')) continue;
    const [path, fragment] = item.to.split('#');
    const target = docs.find(candidate => candidate.path === path);
    expect(target, item.to).toBeDefined();
    if (!fragment) continue;
    const clause = target!.clauses.find(({ id }) => id === fragment);
    // Inserting a clause shifts the numbers after it, and link texts that still name the old
    // number fail here.
    expect(item.text).toBe(`بند ${toPersianDigits(clause?.no)}`);
  }
});

test.each(docs)('$key parts bold terms, links and words by spaces of their own', doc => {
  for (const run of runsOf(doc)) {
    run.forEach((item, index) => {
      if (typeof item === 'string' || !('strong' in item)) return;
      expect(index).toBe(0);
      expect(item.strong).toMatch(/:$/);
      // Items are joined with nothing between them, so the text after a bold term has to bring
      // exactly one space.
      expect(run[1]).toMatch(/^ \S/);
    });
  }
});
