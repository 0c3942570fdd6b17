import { AiTextSession } from './ai-text-session';
import type { AiBlock, AiInlineNode } from './reply-tree';

/** A whole reply without any markup, to be copied or read out. */
export const replyPlainText = (reply: string) => blocksToPlainText(new AiTextSession().update(reply, true));

export const blocksToPlainText = (blocks: AiBlock[]) =>
  linesOf(blocks, '')
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();

function linesOf(blocks: AiBlock[], prefix: string): string[] {
  return blocks.flatMap(block => {
    switch (block.t) {
      case 'p':
      case 'h':
        return [prefix + wordsOf(block.c)];
      case 'code':
        return [block.code];
      case 'math':
        return [block.tex];
      case 'hr':
        return ['---'];
      case 'quote':
        return linesOf(block.blocks, prefix);
      case 'list':
        return block.items.flatMap((item, i) => {
          const [first, ...rest] = linesOf(item.blocks, `${prefix}  `);
          if (first === undefined) return [];
          return [prefix + (block.ordered ? `${block.start + i}. ` : '- ') + first.trimStart(), ...rest];
        });
      case 'table':
        return [block.head, ...block.rows].map(row => row.map(({ c }) => wordsOf(c)).join('\t'));
    }
  });
}

const wordsOf = (nodes: AiInlineNode[]): string =>
  nodes
    .map(node => {
      if ('c' in node) return wordsOf(node.c);
      if (node.t === 'br') return '\n';
      return node.t === 'math' ? node.tex : node.v;
    })
    .join('');
