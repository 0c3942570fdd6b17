export type InviteCardFormat = 'story' | 'post' | 'square';

/** In pixels, width by height. */
export const inviteCardSizes: Record<InviteCardFormat, { width: number; height: number }> = {
  story: { width: 1080, height: 1920 },
  post: { width: 1080, height: 1350 },
  square: { width: 1080, height: 1080 },
};

export interface InviteCardMetrics {
  /** Top of the word mark. */
  top: number;
  /** From the lower edge to the baseline of the web address. */
  bottom: number;
  /** Size of the word mark. */
  brand: number;
  headline: number;
  /** Base size of the lines about the inviter. */
  chip: number;
  /** The tallest that the character gets. */
  characterMax: number;
  /** Side of the QR box. */
  qr: number;
  /** Inner margin of the ticket. */
  pad: number;
  /** Size of the code's letters. */
  code: number;
  /** Size of the ticket's other texts and the web address. */
  small: number;
}

/** In pixels. */
export const inviteCardMetrics: Record<InviteCardFormat, InviteCardMetrics> = {
  story: {
    top: 120,
    bottom: 96,
    brand: 38,
    headline: 96,
    chip: 36,
    characterMax: 640,
    qr: 262,
    pad: 48,
    code: 78,
    small: 30,
  },
  post: {
    top: 64,
    bottom: 54,
    brand: 32,
    headline: 76,
    chip: 32,
    characterMax: 400,
    qr: 232,
    pad: 42,
    code: 72,
    small: 28,
  },
  square: {
    top: 52,
    bottom: 44,
    brand: 30,
    headline: 62,
    chip: 30,
    characterMax: 290,
    qr: 200,
    pad: 38,
    code: 66,
    small: 26,
  },
};

/** The measures of the ticket at the foot of the card, in pixels. */
export interface TicketLayout {
  x: number;
  w: number;
  h: number;
  /** Height of the column with the texts. */
  textH: number;
  labelH: number;
  plateH: number;
  linkH: number;
  gap: number;
}

const TICKET_MARGIN = 70;

export function layoutTicket(
  { pad, qr, code, small }: InviteCardMetrics,
  width: number,
  hasQr: boolean,
): TicketLayout {
  const [labelH, plateH, linkH, gap] = [1.1 * small, code + 1.1 * pad, 1.2 * small, 0.6 * small];
  const hintH = hasQr ? 0.6 * gap + 1.3 * small : 0;
  const textH = labelH + gap + plateH + gap + linkH + hintH;
  const h = Math.max(textH, hasQr ? qr : 0) + 2 * pad;
  return { x: TICKET_MARGIN, w: width - 2 * TICKET_MARGIN, h, textH, labelH, plateH, linkH, gap };
}
