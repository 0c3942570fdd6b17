/*
 * Turns legal clauses into view data in which each piece of text carries a kind. Every run of
 * text, in a paragraph or a list item, goes through toInlineParts to toPart, which picks the kind;
 * ownPath travels along only for links.
 */
import { splitAtFragment, type InlineItem, type LegalClause } from '../documents/legal-document';
import { legalPlaceholders } from './legal-placeholders';

export type InlinePart =
  | { kind: 'text' | 'strong'; text: string }
  | { kind: 'mail' | 'external'; text: string; href: string }
  | { kind: 'page'; text: string; path: string; fragment: string | null };

export interface ClauseView {
  id: string;
  no: number;
  title: string;
  blocks: { kind: 'p' | 'ul'; paragraph: InlinePart[]; items: InlinePart[][] }[];
}

const MAIL_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** `ownPath` is the path of the document the text stands in, or null where it belongs to none. */
export function toInlineParts(items: InlineItem[], ownPath: string | null): InlinePart[] {
  return items.map(item => toPart(item, ownPath));
}

/**
 * Both block kinds get the same shape, with the unused side left as an empty array.
 */
export function toClauseView(clauses: LegalClause[], ownPath: string | null): ClauseView[] {
  return clauses.map(({ id, no, title, blocks }) => ({
    id,
    no,
    title,
    blocks: blocks.map(block =>
      'p' in block
        ? { kind: 'p', paragraph: toInlineParts(block.p, ownPath), items: [] }
        : { kind: 'ul', paragraph: [], items: block.ul.map(item => toInlineParts(item, ownPath)) },
    ),
  }));
}

function toPart(item: InlineItem, ownPath: string | null): InlinePart {
  if (typeof item === 'string') return { kind: 'text', text: item };
  if ('strong' in item) return { kind: 'strong', text: item.strong };
  if ('fill' in item) return fillIn(legalPlaceholders[item.fill]);

  const { text, to } = item;
  // Tested before the split, so an outside address keeps its fragment in href.
  if (/^https?:\/\//.test(to)) return { kind: 'external', text, href: to };
  const [path, fragment] = splitAtFragment(to);
  // A document doesn't link to its own top.
  return path === ownPath && !fragment ? { kind: 'text', text } : { kind: 'page', text, path, fragment };
}

/**
 * Brackets come off only for the mail test. A bracketed address becomes a mail link without them,
 * while any other value keeps its brackets and so still shows as not filled in.
 */
function fillIn(value: string): InlinePart {
  const address = value.replace(/^\[/, '').replace(/\]$/, '');
  return MAIL_ADDRESS.test(address)
    ? { kind: 'mail', text: address, href: `mailto:${address}` }
    : { kind: 'text', text: value };
}
