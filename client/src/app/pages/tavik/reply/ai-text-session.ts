import type { Token } from 'marked';
import { textParagraph, toBlocks } from './blocks';
import { extractMath, type MathPiece } from './extract-math';
import type { AiBlock } from './reply-tree';
import { lexMarkdown } from './lex-markdown';
import { repairPartialMarkdown } from './repair-partial-markdown';

const LONGEST_REPLY = 60_000;

/**
 * Turns one reply into blocks, again and again while it grows. What cannot change any more is converted once, and a
 * block that stays the same stays the same object.
 */
export class AiTextSession {
  private stable: AiBlock[] = [];
  private stableText = '';
  private last: AiBlock[] = [];

  /** `final` is false while more of the text may come. */
  update(reply: string, final: boolean): AiBlock[] {
    const text = reply.slice(0, LONGEST_REPLY);
    let blocks: AiBlock[];
    try {
      blocks = final ? this.convertAll(text) : this.convertTail(text);
    } catch {
      // Thousands of quotes within each other are too much for any parser.
      this.forget();
      blocks = [textParagraph(text)];
    }
    this.last = this.reuse(this.last, blocks);
    this.stable = this.last.slice(0, this.stable.length);
    return this.last;
  }

  /** Takes the earlier object for every block that is still the same. */
  reuse(previous: AiBlock[], next: AiBlock[]): AiBlock[] {
    return next.map((block, i) => {
      const earlier = previous[i];
      return earlier && (earlier === block || sameIgnoringIds(earlier, block)) ? earlier : block;
    });
  }

  private forget() {
    this.stable = [];
    this.stableText = '';
  }

  private convertAll(reply: string): AiBlock[] {
    this.forget();
    const { text, pieces } = extractMath(reply, true);
    return numberBlocks(convert(lexMarkdown(text), pieces), 0);
  }

  private convertTail(reply: string): AiBlock[] {
    const { text, pieces } = extractMath(reply, false);
    if (!text.startsWith(this.stableText)) this.forget();
    const tail = text.slice(this.stableText.length);
    let tokens = repairEnd(lexMarkdown(tail));

    const end = lastIndex(tokens);
    const candidates = tokens.slice(0, Math.max(0, end));
    const source = candidates.map(({ raw }) => raw).join('');
    if (candidates.length && tail.startsWith(source)) {
      const blocks = numberBlocks(convert(candidates, pieces), this.stable.length);
      this.stable = [...this.stable, ...blocks];
      this.stableText += source;
      tokens = tokens.slice(end);
    }
    return [...this.stable, ...numberBlocks(convert(tokens, pieces), this.stable.length)];
  }
}

const convert = (tokens: Token[], pieces: MathPiece[]) => toBlocks(tokens, { pieces, depth: 0 });

const lastIndex = (tokens: Token[]) => tokens.findLastIndex(({ type }) => type !== 'space');

/** Mends what is unfinished in the last block, and holds back a table until it is known to be one. */
function repairEnd(tokens: Token[]): Token[] {
  const end = lastIndex(tokens);
  const token = tokens[end];
  if (!token) return tokens;
  if (isPartialTable(token)) return tokens.slice(0, end);
  if (token.type === 'code') return tokens;
  const repaired = repairPartialMarkdown(token.raw);
  return repaired === token.raw ? tokens : [...tokens.slice(0, end), ...lexMarkdown(repaired)];
}

function isPartialTable({ type, raw }: Token): boolean {
  const lines = raw.trim().split('\n');
  return type === 'paragraph' && lines.length <= 2 && lines.every(line => line.trim().startsWith('|'));
}

const numberBlocks = (blocks: AiBlock[], offset: number) =>
  blocks.map((block, i): AiBlock => ({ ...block, id: offset + i }));

/** The fields of a block always come in the same order. */
function sameIgnoringIds(one: AiBlock, other: AiBlock): boolean {
  const write = (block: AiBlock) =>
    JSON.stringify(block, (key, value: unknown) => (key === 'id' ? undefined : value));
  return write(one) === write(other);
}
