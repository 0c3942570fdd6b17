/*
 * Converts the tokens of the markdown lexer into the plain block objects that a reply is drawn
 * from. Each token becomes one block or nothing, and quotes and lists send their contents through
 * the same conversion one level deeper, until the depth limit turns them into source text.
 * Formulas arrive as placeholders: prose gets them back as math nodes, code and HTML as the source
 * that was written. No state is kept between calls, so the caller numbers the blocks afterwards.
 */
import type { Token, Tokens } from 'marked';
import { clamp } from '#contract/rules/clamp';
import { codeLanguage } from './code-language';
import { restoreMath } from './extract-math';
import { type ConversionContext, inlinePlainText, limitedInlineNodes, splitMath } from './inline-nodes';
import type { AiBlock, AiInlineNode, AiListItem, AiTableCell, BlockOf, Direction } from './reply-tree';
import { textDirection } from './text-direction';

/**
 * Depth starts at 0, so six levels of quotes and lists are converted and a seventh shows as its
 * source.
 */
const DEEPEST = 6;
const MAX_COLUMNS = 12;
const MAX_ROWS = 200;
const HIGHEST_START = 99_999;
const CLOSING_FENCE = /(?:^|\n) {0,3}(?:`{3,}|~{3,})[ \t]*$/;

/** What markdown says of whole paragraphs. All ids are 0. */
export function toBlocks(tokens: Token[], context: ConversionContext): AiBlock[] {
  // A null becomes an empty list, which flatMap drops, so a skipped token leaves no gap.
  return tokens.flatMap(token => toBlock(token, context) ?? []);
}

function toBlock(token: Token, context: ConversionContext): AiBlock | null {
  switch (token.type) {
    case 'space':
    case 'def':
    case 'checkbox':
      return null;
    case 'paragraph':
    case 'text':
      return toParagraph(inlineTokensOf(token as Tokens.Text), context);
    case 'heading': {
      const { depth, tokens } = token as Tokens.Heading;
      // A missing depth or 0 counts as 1 before the clamp.
      const c = limitedInlineNodes(tokens, context);
      return { id: 0, t: 'h', depth: clamp(depth || 1, 1, 6), c, dir: directionOf(c) };
    }
    case 'hr':
      return { id: 0, t: 'hr' };
    case 'code':
      return toCode(token as Tokens.Code, context);
    case 'blockquote': {
      const { tokens, raw } = token as Tokens.Blockquote;
      if (context.depth >= DEEPEST) return sourceOf(tokens, raw, context);
      const blocks = toBlocks(tokens, deeper(context));
      // A quote in which nothing converts is dropped instead of leaving an empty frame.
      return blocks.length ? { id: 0, t: 'quote', blocks, dir: firstDirection(blocks) } : null;
    }
    case 'list':
      return toList(token as Tokens.List, context);
    case 'table':
      return toTable(token as Tokens.Table, context);
    case 'html':
      // HTML turns into a paragraph that shows its own source, not into elements.
      return textParagraph(restoreMath(token.raw, context.pieces));
    default: {
      // Token types without a case of their own still keep their words: the text where it is a
      // string, otherwise the raw source.
      const { text, raw } = token as Tokens.Generic;
      const c = splitMath((typeof text === 'string' ? text : raw).trim(), context.pieces);
      return c.length ? { id: 0, t: 'p', c, dir: directionOf(c) } : null;
    }
  }
}

/**
 * A copy, so that blocks beside this one keep their own depth.
 */
const deeper = (context: ConversionContext) => ({ ...context, depth: context.depth + 1 });
const directionOf = (nodes: AiInlineNode[]) => textDirection(inlinePlainText(nodes));

export function textParagraph(source: string): BlockOf<'p'> {
  const v = source.trim();
  return { id: 0, t: 'p', c: [{ t: 'text', v }], dir: textDirection(v) };
}

/**
 * A text token may come without inline tokens. Wrapping it as its own single token lets it take
 * the same path as a paragraph.
 */
const inlineTokensOf = (token: Tokens.Text): Token[] =>
  token.tokens ?? [{ type: 'text', raw: token.raw, text: token.text }];

function toParagraph(tokens: Token[], context: ConversionContext): AiBlock | null {
  const c = limitedInlineNodes(tokens, context);
  const visible = c.filter(node => node.t !== 'text' || node.v.trim());
  const [only] = visible;
  // A display formula that stands alone becomes a block of its own; with words beside it, it stays
  // within the paragraph. Blank text around it doesn't count.
  if (visible.length === 1 && only?.t === 'math' && only.display) return { id: 0, t: 'math', tex: only.tex };
  const text = inlinePlainText(c);
  // The plain text of a formula is one space, so a paragraph of nothing but formulas would pass
  // for empty without the second test.
  if (!text.trim() && !c.some(node => node.t === 'math')) return null;
  return { id: 0, t: 'p', c, dir: textDirection(text) };
}

function toCode({ text, raw, lang, codeBlockStyle }: Tokens.Code, { pieces }: ConversionContext): AiBlock {
  // An indented block has no fence to wait for. For the others, the end of the raw source tells
  // whether the closing fence has arrived, once trailing line breaks are gone.
  const closed = codeBlockStyle === 'indented' || CLOSING_FENCE.test(raw.replace(/\n+$/, ''));
  const code = restoreMath(text, pieces).replace(/\n+$/, '');
  return { id: 0, t: 'code', lang: codeLanguage(lang), code, closed };
}

/** Too deep to be drawn: it shows as it was written. */
function sourceOf(tokens: Token[], raw: string, { pieces }: ConversionContext): AiBlock {
  const source = tokens.map(token => token.raw).join('');
  return textParagraph(restoreMath(source || raw, pieces));
}

function toList({ ordered, start, items, raw }: Tokens.List, context: ConversionContext): AiBlock {
  if (context.depth >= DEEPEST) return sourceOf(items, raw, context);
  const converted = items.map(({ task, checked, tokens }): AiListItem => {
    const blocks = toBlocks(tokens, deeper(context));
    return { task: task ? true : null, checked: checked === true, blocks, dir: firstDirection(blocks) };
  });
  // A start that is missing, negative or above 99,999 falls back to 1.
  const isNumber = typeof start === 'number' && start >= 0 && start <= HIGHEST_START;
  // The list follows its first item, and runs right to left if it has none.
  const dir = converted[0]?.dir ?? 'rtl';
  return { id: 0, t: 'list', ordered, start: isNumber ? start : 1, items: converted, dir };
}

function toTable({ header, rows }: Tokens.Table, context: ConversionContext): AiBlock {
  const toCell = ({ tokens, align }: Tokens.TableCell): AiTableCell => {
    const c = limitedInlineNodes(tokens, context);
    return { c, dir: directionOf(c), align: align ?? null };
  };
  const head = header.slice(0, MAX_COLUMNS).map(toCell);
  // Cutting comes before converting, so dropped rows and columns cost no work.
  const body = rows.slice(0, MAX_ROWS).map(row => row.slice(0, MAX_COLUMNS).map(toCell));
  return { id: 0, t: 'table', head, rows: body, dir: head[0]?.dir ?? 'rtl' };
}

function firstDirection(blocks: AiBlock[]): Direction {
  // Blocks without a direction, such as code, are passed over: a quote that opens with code takes
  // the direction of the paragraph after it.
  return blocks.find(block => 'dir' in block)?.dir ?? 'rtl';
}
