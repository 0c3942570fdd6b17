/** A reply as it is drawn: nothing in it is markup, and every link has been judged. */

export type Direction = 'rtl' | 'ltr';

export type AiInlineNode =
  | { t: 'text'; v: string }
  | { t: 'strong' | 'em' | 'del'; c: AiInlineNode[] }
  | { t: 'code'; v: string }
  | { t: 'br' }
  | { t: 'math'; tex: string; display: boolean }
  | {
      t: 'link';
      href: string;
      /** The address that the link really leads to, where its words name another. */
      host: string | null;
      /** Whether it leads to a screen of the app. */
      internal: boolean;
      c: AiInlineNode[];
    };

export interface AiListItem {
  task: true | null;
  checked: boolean;
  blocks: AiBlock[];
  dir: Direction;
}

export interface AiTableCell {
  c: AiInlineNode[];
  dir: Direction;
  align: 'left' | 'right' | 'center' | null;
}

/** Top-level blocks are numbered by their place, so that a view can follow each while the reply grows. */
export type AiBlock = { id: number } & (
  | { t: 'p'; c: AiInlineNode[]; dir: Direction }
  | { t: 'h'; depth: number; c: AiInlineNode[]; dir: Direction }
  | { t: 'hr' }
  /** `closed` is false while the end of the code has not come yet. */
  | { t: 'code'; lang: string | null; code: string; closed: boolean }
  | { t: 'quote'; blocks: AiBlock[]; dir: Direction }
  | { t: 'list'; ordered: boolean; start: number; items: AiListItem[]; dir: Direction }
  | { t: 'table'; head: AiTableCell[]; rows: AiTableCell[][]; dir: Direction }
  | { t: 'math'; tex: string }
);

export type BlockOf<Kind extends AiBlock['t']> = Extract<AiBlock, { t: Kind }>;
