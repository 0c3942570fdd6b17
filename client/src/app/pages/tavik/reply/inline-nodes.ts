/*
 * Turns the inline tokens of a paragraph, heading or table cell into nodes: styled text, code,
 * links, line breaks and formulas. Tokens with children are converted recursively, while plain
 * text is cut at its placeholders and each formula is looked up in the pieces of the context.
 * Block conversion enters through the variant that caps the number of nodes. A link whose target
 * is refused leaves only its label.
 */
import type { Token, Tokens } from 'marked';
import { MATH_PLACEHOLDER, type MathPiece, restoreMath } from './extract-math';
import { linkLabelHost, safeLinkTarget } from './link-target';
import type { AiInlineNode } from './reply-tree';

export interface ConversionContext {
  pieces: MathPiece[];
  /** How many quotes and lists stand around. */
  depth: number;
}

const MAX_NODES = 800;

/** What markdown says within a line. */
export function toInlineNodes(tokens: Token[], context: ConversionContext): AiInlineNode[] {
  return tokens.flatMap(token => toNodes(token, context));
}

function toNodes(token: Token, context: ConversionContext): AiInlineNode[] {
  // A function, so that children are converted only in the cases that use them.
  const children = () =>
    toInlineNodes(token.type === 'br' ? [] : ((token as Tokens.Generic).tokens ?? []), context);
  const { pieces } = context;
  switch (token.type) {
    case 'strong':
    case 'em':
    case 'del':
      return [{ t: token.type, c: children() }];
    case 'codespan':
      return [{ t: 'code', v: restoreMath((token as Tokens.Codespan).text, pieces) }];
    case 'br':
      return [{ t: 'br' }];
    case 'link':
      // Dollar signs in an address may have been lifted out as a formula, so the source goes back
      // in before the target is checked.
      return toLink(restoreMath((token as Tokens.Link).href, pieces), children());
    case 'image':
      return toImageLink(token as Tokens.Image, pieces);
    case 'html':
      return [{ t: 'text', v: restoreMath(token.raw, pieces) }];
    case 'checkbox':
      return []; // the list item knows
    default: {
      const { tokens, text, raw } = token as Tokens.Generic;
      // A token with inline tokens of its own is followed down; only the innermost text is split
      // into formulas.
      return tokens?.length ? children() : splitMath(typeof text === 'string' ? text : raw, pieces);
    }
  }
}

function toLink(target: string, label: AiInlineNode[]): AiInlineNode[] {
  const link = safeLinkTarget(target);
  if (!link) return label;
  const named = linkLabelHost(inlinePlainText(label));
  // The real host is kept only where the label names a different one. Plain words, or the same
  // host, give null.
  const host = link.host && named && named !== link.host ? link.host : null;
  const { href, internal } = link;
  // A link without a label shows its address.
  return [{ t: 'link', href, host, internal, c: label.length ? label : [{ t: 'text', v: href }] }];
}

/** Pictures would tell their server who reads the reply. */
function toImageLink({ href, text }: Tokens.Image, pieces: MathPiece[]): AiInlineNode[] {
  const label: AiInlineNode = { t: 'text', v: restoreMath(text, pieces).trim() || 'تصویر' };
  const link = safeLinkTarget(restoreMath(href, pieces));
  return link ? [{ t: 'link', href: link.href, host: null, internal: link.internal, c: [label] }] : [label];
}

export function splitMath(text: string, pieces: MathPiece[]): AiInlineNode[] {
  // Every second part is the number of a formula.
  return text.split(MATH_PLACEHOLDER).flatMap((part, i): AiInlineNode[] => {
    // Text around formula 0 splits into three parts: the text before, "0" and the text after.
    // Empty texts between neighbouring formulas are dropped, and a number without a piece gives
    // nothing.
    if (i % 2 === 0) return part ? [{ t: 'text', v: part }] : [];
    const piece = pieces[parseInt(part, 36)];
    return piece ? [{ t: 'math', tex: piece.tex, display: piece.display }] : [];
  });
}

/** The words alone. */
export function inlinePlainText(nodes: AiInlineNode[]): string {
  // Formulas and line breaks become a space, so the words on either side stay apart.
  return nodes.map(node => ('c' in node ? inlinePlainText(node.c) : 'v' in node ? node.v : ' ')).join('');
}

const countNodes = (nodes: AiInlineNode[]): number =>
  nodes.reduce((sum, node) => sum + 1 + ('c' in node ? countNodes(node.c) : 0), 0);

/** The nodes of a paragraph, or its words alone if there are too many to draw. */
export function limitedInlineNodes(tokens: Token[], context: ConversionContext): AiInlineNode[] {
  const nodes = toInlineNodes(tokens, context);
  // Nested nodes count too: a bold word makes two. Exactly 800 still pass; beyond that, links,
  // styles and formulas are given up.
  return countNodes(nodes) > MAX_NODES ? [{ t: 'text', v: inlinePlainText(nodes) }] : nodes;
}
