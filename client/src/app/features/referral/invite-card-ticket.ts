/*
 * Paints the ticket in layers: paper with its shadow, QR code, perforation and then the texts. The
 * paper is cut out on its own surface and placed as a picture, while the rest goes straight onto
 * the card. The position of the perforation links the parts, since it sets both the notches and
 * the left edge of the text column. Without a QR code it is null, and the texts get the whole
 * width.
 */
import type { InviteCardData } from '#contract/referral';
import { roundRect, withStops } from '#app/shared/canvas/canvas-shapes';
import { fit } from '#app/shared/canvas/canvas-text';
import { drawWithShadow, newSurface, yieldToMain } from '#app/shared/canvas/page-canvas';
import { shareFont } from '#app/shared/canvas/share-fonts';
import type { InviteCardMetrics, TicketLayout } from './invite-card-layout';

const SLATE = '#64748B';
const NOTCH = 22;
/**
 * White border between the edge of the QR box and the code: a box of 262 leaves 230 for the code.
 */
const QR_INSET = 16;

/** The ticket with the code and the link, and, torn off by a perforation, the QR code if there is one. */
export async function drawTicket(
  context: CanvasRenderingContext2D,
  metrics: InviteCardMetrics,
  ticket: TicketLayout,
  top: number,
  data: InviteCardData,
  qr: HTMLImageElement | null,
) {
  const { pad } = metrics;
  // In the card's coordinates; the paper starts at its own zero, hence the subtraction in the next
  // line. In a story this is 70 + 48 + 262 + 43.2 = 423.2 on the card and 353.2 on the paper.
  const perforation = qr && ticket.x + pad + metrics.qr + 0.9 * pad;
  const body = paper(ticket, perforation && perforation - ticket.x);
  await yieldToMain(body);
  // Takes the size from the canvas, whose height was rounded up, so that the paper is not scaled:
  // 381.6 becomes 382.
  const box = { x: ticket.x, y: top, w: body.canvas.width, h: body.canvas.height };
  await drawWithShadow(context, body.canvas, box, { color: 'rgba(2, 6, 23, 0.45)', blur: 60, down: 26 });
  if (qr) drawQr(context, ticket.x + pad, top + (ticket.h - metrics.qr) / 2, metrics.qr, qr);
  if (perforation) {
    dashed(context, '#CBD5E1', [10, 12]);
    context.beginPath();
    // Starts 32 inside the edge and so stays 10 clear of the notch, whose radius is 22.
    context.moveTo(perforation, top + 32);
    context.lineTo(perforation, top + ticket.h - 32);
    context.stroke();
    context.restore();
  }
  await yieldToMain(context);
  // In a story the column runs from 452 to 962, so it is 510 wide with its centre at 707.
  const start = perforation ? perforation + 0.6 * pad : ticket.x + pad;
  drawTexts(context, metrics, ticket, data, {
    cx: (start + ticket.x + ticket.w - pad) / 2,
    width: ticket.x + ticket.w - pad - start,
    top: top + (ticket.h - ticket.textH) / 2,
    hint: !!qr,
  });
}

/** On a surface of its own, so that the card shows through the notches. */
function paper({ w, h }: TicketLayout, notches: number | null): CanvasRenderingContext2D {
  const context = newSurface(w, Math.ceil(h));
  context.fillStyle = withStops(context.createLinearGradient(0, 0, 0, h), [0, '#FFFFFF'], [1, '#EEF2FF']);
  roundRect(context, 0, 0, w, h, 52);
  context.fill();
  if (notches === null) return context;
  // From here on, drawing on this surface erases, and only the opacity of the fill counts. The
  // circles are centred on the edges, so half of each bites into the paper.
  context.globalCompositeOperation = 'destination-out';
  for (const y of [0, h]) {
    context.beginPath();
    context.arc(notches, y, NOTCH, 0, 2 * Math.PI);
    context.fill();
  }
  return context;
}

function drawQr(context: CanvasRenderingContext2D, x: number, y: number, side: number, qr: HTMLImageElement) {
  context.save();
  roundRect(context, x, y, side, side, 28);
  context.fillStyle = '#FFFFFF';
  context.fill();
  context.strokeStyle = '#DBEAFE';
  context.lineWidth = 4;
  context.stroke();
  // Keeps the edges of the code's squares hard when it is scaled.
  context.imageSmoothingEnabled = false;
  const inner = side - 2 * QR_INSET;
  context.drawImage(qr, x + QR_INSET, y + QR_INSET, inner, inner);
  context.restore();
}

/** Sets the pen for a dashed line, until the context is restored. */
function dashed(context: CanvasRenderingContext2D, color: string, dashes: number[]) {
  // Left open on purpose: each caller owes one restore after its stroke.
  context.save();
  context.strokeStyle = color;
  context.lineWidth = 3;
  context.lineCap = 'butt';
  context.setLineDash(dashes);
}

interface Column {
  cx: number;
  width: number;
  top: number;
  /** Whether the QR code is explained. */
  hint: boolean;
}

function drawTexts(
  context: CanvasRenderingContext2D,
  metrics: InviteCardMetrics,
  { labelH, plateH, linkH, gap }: TicketLayout,
  { code, link }: InviteCardData,
  { cx, width, top: y, hint }: Column,
) {
  const { small } = metrics;
  context.fillStyle = SLATE;
  context.font = shareFont(700, small);
  context.fillText('کد دعوت من', cx, y + 0.9 * small);
  // These steps must add up to the textH that layoutTicket reckons, or the column is no longer
  // centred.
  y += labelH + gap;

  drawCode(context, metrics, code, { cx, width, top: y, height: plateH });
  y += plateH + gap;

  context.save();
  context.direction = 'ltr';
  context.fillStyle = '#0F172A';
  // Sets the font as well, shrinking it from small if the link is too wide, so it has to come
  // before the text is drawn.
  fit(context, link, width, 600, small);
  context.fillText(link, cx, y + 0.95 * small);
  context.restore();
  if (!hint) return;
  y += linkH + 0.6 * gap;

  const words = 'کد رو اسکن کن یا لینک رو بزن';
  context.fillStyle = SLATE;
  fit(context, words, width, 500, 0.86 * small);
  context.fillText(words, cx, y + small);
}

/** Letter by letter on its plate, from left to right. */
function drawCode(
  context: CanvasRenderingContext2D,
  { code: size, pad }: InviteCardMetrics,
  code: string,
  { cx, width, top, height }: Omit<Column, 'hint'> & { height: number },
) {
  context.save();
  context.font = `800 ${size}px ui-monospace, "SF Mono", Menlo, Consolas, "Roboto Mono", monospace`;
  const gap = 0.16 * size;
  const letters = [...code].map(letter => ({ letter, width: context.measureText(letter).width }));
  // Starts at minus one gap because the last letter has none after it: six letters have five gaps.
  const codeWidth = letters.reduce((sum, letter) => sum + letter.width + gap, -gap);

  const plateWidth = Math.min(codeWidth + 1.4 * pad, width);
  roundRect(context, cx - plateWidth / 2, top, plateWidth, height, 26);
  context.fillStyle = '#EFF6FF';
  context.fill();
  // The path is not part of the saved state, so the outline still follows the plate. The first
  // restore ends the dashes, the second one undoes the font and alignment.
  dashed(context, '#93C5FD', [12, 9]);
  context.stroke();
  context.restore();

  context.fillStyle = '#1D4ED8';
  // Left holds whatever the direction, so x is the left edge of each letter even on a card set
  // from right to left.
  context.textAlign = 'left';
  context.textBaseline = 'middle';
  let x = cx - codeWidth / 2;
  for (const { letter, width } of letters) {
    context.fillText(letter, x, top + height / 2 + 0.04 * size);
    x += width + gap;
  }
  context.restore();
}
