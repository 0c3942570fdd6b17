/*
 * Turns the invitation's data and an optional QR picture into a PNG in one of three sizes. Fonts
 * and pictures are awaited first, then the steps paint onto one shared context, so their order
 * decides what covers what. The upper texts and the footer are placed before the character,
 * because its height is known only when both ends are. Direction and alignment are set once in
 * render and later steps count on them, so a step that needs others puts them back. Between heavy
 * steps the work pauses to let the page respond.
 */
import { inject, Injectable } from '@angular/core';
import type { InviteCardData } from '#contract/referral';
import { environment } from '#app/core/environment';
import { diamond, GOLD, sparkle, withStops } from '#app/shared/canvas/canvas-shapes';
import { clip, drawRun, type RunItem, wrap } from '#app/shared/canvas/canvas-text';
import {
  blobImage,
  drawWithShadow,
  encode,
  loadImage,
  newSurface,
  yieldToMain,
} from '#app/shared/canvas/page-canvas';
import { ShareFontLoader } from '#app/shared/canvas/share-font-loader';
import { shareFont } from '#app/shared/canvas/share-fonts';
import {
  type InviteCardFormat,
  type InviteCardMetrics,
  inviteCardMetrics,
  inviteCardSizes,
  layoutTicket,
} from './invite-card-layout';
import { drawTicket } from './invite-card-ticket';

const CHARACTER = '/Ketavo-Character.png';
/**
 * In pixels. With less room than this the character is left out and not squeezed in.
 */
const MIN_CHARACTER = 170;
/**
 * Keep this a multiple of the 44 pixels between dots. Rows start 30 below the top of a band, at
 * 30, 74, 118 and 162, and the next band goes on at 206; another height would show as an uneven
 * seam.
 */
const BAND = 176; // pixels of background that are painted in one go: four rows of dots

/**
 * Places are fractions of the card's width and height, so they hold for every format. Sizes are
 * pixels on a card 1080 wide and scale with the width.
 */
const SPARKLES: [fx: number, fy: number, size: number, colour: string][] = [
  [0.1, 0.2, 18, GOLD],
  [0.88, 0.085, 24, '#FFFFFF'], // above the headline
  [0.84, 0.3, 12, GOLD],
  [0.08, 0.5, 14, '#FFFFFF'],
  [0.93, 0.56, 16, GOLD],
  [0.15, 0.36, 9, '#FFFFFF'],
];

/**
 * Draws the picture with which students invite their friends. Word mark, headline and inviter hang from the
 * top, ticket and footer stand at the bottom, and the character takes the room in between. A step that stacks
 * something returns the height at which the next one starts.
 */
@Injectable({ providedIn: 'root' })
export class InviteCardRenderer {
  private readonly fonts = inject(ShareFontLoader);

  /** As PNG. */
  async render(format: InviteCardFormat, data: InviteCardData, qrBytes: Blob | null): Promise<Blob> {
    // Text on a canvas is not redrawn when a font arrives late, and wrapping depends on measured
    // widths, so the fonts must be there before the first line.
    await this.fonts.ensure();
    const [character, qr] = await Promise.all([loadImage(CHARACTER), qrBytes && blobImage(qrBytes)]);
    const metrics = inviteCardMetrics[format];
    const { headline, chip, pad, bottom, characterMax } = metrics;
    const { width: W, height: H } = inviteCardSizes[format];
    const context = newSurface(W, H);
    context.direction = 'rtl';
    context.textAlign = 'center';
    context.textBaseline = 'alphabetic';

    await yieldToMain(context);
    await this.drawBackground(context, W, H);
    let y = this.drawBrand(context, metrics, W / 2, metrics.top);
    y = this.drawHeadline(context, metrics, W, y + 0.35 * headline);
    await yieldToMain(context);
    y = this.drawChips(context, metrics, data, W / 2, y + 0.5 * chip);
    const footerTop = this.drawFooter(context, metrics, data, W, H - bottom);
    // Asks whether the QR picture loaded, not whether bytes were given, so that a broken one
    // leaves no space for its hint.
    const ticket = layoutTicket(metrics, W, !!qr);
    const ticketTop = footerTop - 0.8 * pad - ticket.h;
    await yieldToMain(context);

    const feet = ticketTop + 0.9 * pad; // hidden by the ticket
    // The room between the texts and the feet, less a small distance, up to the format's limit. In
    // a square with a name only and a headline of one line, y is 271.8 and feet 695.84, which
    // leaves 408.84, so the limit of 290 applies. A negative result fails the check below.
    const height = Math.min(characterMax, feet - y - 0.4 * pad);
    if (character && height >= MIN_CHARACTER) {
      await this.drawCharacter(context, character, W / 2, feet, height);
    }
    // Must come after the character, whose feet reach 0.9 of the padding below the ticket's top
    // edge.
    await drawTicket(context, metrics, ticket, ticketTop, data, qr);
    await yieldToMain(context);
    return encode(context.canvas);
  }

  private async drawBackground(context: CanvasRenderingContext2D, W: number, H: number) {
    const glow = (x: number, y: number, r: number, color: string) =>
      withStops(context.createRadialGradient(x, y, 0, x, y, r), [0, color], [1, 'rgba(0,0,0,0)']);
    const sky = context.createLinearGradient(0, 0, 0.3 * W, H);
    const gradients = [
      withStops(sky, [0, '#3B82F6'], [0.45, '#1D4ED8'], [1, '#172554']),
      glow(0.12 * W, 0.08 * H, 0.6 * W, 'rgba(253, 230, 138, 0.28)'),
      glow(0.95 * W, 0.42 * H, 0.55 * W, 'rgba(56, 189, 248, 0.30)'),
      glow(0.2 * W, 0.95 * H, 0.6 * W, 'rgba(236, 72, 153, 0.16)'),
    ];
    // The gradients are laid out in the card's coordinates, so the bands join without a seam. The
    // last band may reach past the lower edge, where the canvas cuts it off.
    for (let top = 0; top < H; top += BAND) {
      // The opaque sky has to be first, as it would cover the glows.
      for (const gradient of gradients) {
        context.fillStyle = gradient;
        context.fillRect(0, top, W, BAND);
      }
      context.fillStyle = 'rgba(255,255,255,0.07)';
      context.beginPath();
      for (let y = top + 30; y < Math.min(H, top + BAND); y += 44) {
        for (let x = 30; x < W; x += 44) {
          // Without this, arc would join each dot to the one before it, and the fill would include
          // the shapes between them.
          context.moveTo(x, y);
          context.arc(x, y, 2.2, 0, 2 * Math.PI);
        }
      }
      context.fill();
      await yieldToMain(context);
    }
    for (const [fx, fy, size, color] of SPARKLES) {
      sparkle(context, fx * W, fy * H, (size * W) / 1080, color);
    }
  }

  private drawBrand(
    context: CanvasRenderingContext2D,
    { brand }: InviteCardMetrics,
    cx: number,
    top: number,
  ) {
    const baseline = top + brand;
    const name = 'کتاوو';
    context.font = shareFont(800, brand);
    context.fillStyle = '#FFFFFF';
    context.fillText(name, cx, baseline);
    const half = context.measureText(name).width / 2;
    const r = baseline - 0.34 * brand;
    // Draws the ornament to the right and then mirrored to the left. With a brand of 38 the
    // diamond sits 26.6 from the word, and its line runs from 11.4 to 106.4 beyond the diamond's
    // centre, fading outwards.
    for (const side of [1, -1]) {
      const anchor = cx + side * (half + 0.7 * brand);
      const end = anchor + side * 2.8 * brand;
      context.strokeStyle = withStops(
        context.createLinearGradient(anchor, r, end, r),
        [0, 'rgba(253,230,138,0.95)'],
        [1, 'rgba(253,230,138,0)'],
      );
      context.lineWidth = 3;
      context.lineCap = 'round';
      context.beginPath();
      context.moveTo(anchor + side * 0.3 * brand, r);
      context.lineTo(end, r);
      context.stroke();
      diamond(context, anchor, r, 0.16 * brand, GOLD);
    }
    return baseline + 0.3 * brand;
  }

  private drawHeadline(
    context: CanvasRenderingContext2D,
    { headline }: InviteCardMetrics,
    W: number,
    y: number,
  ) {
    context.font = shareFont(800, headline);
    const lines = wrap(context, 'بیا با هم درس بخونیم!', W - 160);
    // First the line beneath, so that the letters' tails stand on it.
    const last = y + headline * (1 + 1.22 * (lines.length - 1));
    const half = 0.42 * context.measureText(lines.at(-1)!).width;
    const under = last + 0.3 * headline;
    context.strokeStyle = GOLD;
    context.lineWidth = 0.1 * headline;
    context.lineCap = 'round';
    context.beginPath();
    context.moveTo(W / 2 + half, under);
    context.quadraticCurveTo(W / 2, under + 0.2 * headline, W / 2 - half, under - 0.02 * headline);
    context.stroke();

    context.save();
    context.fillStyle = '#FFFFFF';
    context.shadowColor = 'rgba(15, 23, 42, 0.35)';
    context.shadowBlur = 24;
    context.shadowOffsetY = 8;
    lines.forEach((line, i) => context.fillText(line, W / 2, y + headline * (1 + 1.22 * i)));
    context.restore();
    return last + 0.55 * headline;
  }

  /** Who invites, and what they have reached. */
  private drawChips(
    context: CanvasRenderingContext2D,
    { chip }: InviteCardMetrics,
    { name, rank, hours }: InviteCardData,
    cx: number,
    y: number,
  ) {
    // Here y moves to the baseline of a row and then past it. An absent row takes no room, which
    // leaves more for the character.
    if (name) {
      y += 1.1 * chip;
      const inviter: RunItem[] = [
        { text: clip(name, 24), font: shareFont(800, 1.08 * chip), color: GOLD },
        { text: 'دعوتت کرده', font: shareFont(500, chip), color: 'rgba(255,255,255,0.92)' },
      ];
      drawRun(context, cx, y, inviter, 0.3 * chip);
      y += 0.5 * chip;
    }
    const figure = (value: string | number): RunItem => {
      return { text: String(value), font: shareFont(800, 1.25 * chip), color: '#FFFFFF' };
    };
    const word = (text: string): RunItem => {
      return { text, font: shareFont(500, 0.82 * chip), color: 'rgba(255,255,255,0.78)' };
    };
    // A rank of 0 counts as absent and takes its label with it. The gem is there only to part two
    // figures.
    const stats: RunItem[] = [
      ...(rank ? [word('رتبه'), figure(rank)] : []),
      ...(rank && hours ? [{ gem: 0.2 * chip }] : []),
      ...(hours ? [figure(hours), word('ساعت مطالعه')] : []),
    ];
    if (!stats.length) return y;
    y += 1.45 * chip;
    drawRun(context, cx, y, stats, 0.35 * chip);
    return y + 0.3 * chip;
  }

  private drawFooter(
    context: CanvasRenderingContext2D,
    { small }: InviteCardMetrics,
    { reward }: InviteCardData,
    W: number,
    baseline: number,
  ) {
    context.save();
    context.direction = 'ltr';
    context.font = shareFont(800, small);
    context.fillStyle = GOLD;
    context.fillText(new URL(environment.webUrl).hostname, W / 2, baseline);
    context.restore();
    if (!reward) return baseline - small;

    context.font = shareFont(500, 0.95 * small);
    context.fillStyle = 'rgba(255,255,255,0.88)';
    // Needs the font set above, since wrapping measures with it. What goes beyond two lines is
    // dropped.
    const lines = wrap(context, reward, W - 200).slice(0, 2);
    // The reward grows upwards from the address. In a story, with the address at 1824 and small at
    // 30, two lines stand at 1726.5 and 1773.
    const first = baseline - 1.7 * small - 1.55 * small * (lines.length - 1);
    lines.forEach((line, i) => context.fillText(line, W / 2, first + 1.55 * small * i));
    return first - small;
  }

  private async drawCharacter(
    context: CanvasRenderingContext2D,
    picture: HTMLImageElement,
    cx: number,
    feet: number,
    height: number,
  ) {
    const { naturalWidth, naturalHeight } = picture;
    // A picture that reports no size gets a ratio of 1.1, which avoids dividing by zero.
    const width = height * (naturalWidth && naturalHeight ? naturalWidth / naturalHeight : 1.1);
    const middle = feet - height / 2;
    const circle = (radius: number) => {
      context.beginPath();
      context.arc(cx, middle, radius, 0, 2 * Math.PI);
    };
    context.save();
    context.fillStyle = withStops(
      context.createRadialGradient(cx, middle, 0, cx, middle, 0.72 * height),
      [0, 'rgba(255,255,255,0.42)'],
      [0.55, 'rgba(191,219,254,0.16)'],
      [1, 'rgba(191,219,254,0)'],
    );
    circle(0.72 * height);
    context.fill();
    context.strokeStyle = 'rgba(255,255,255,0.22)';
    context.lineWidth = 3;
    context.lineCap = 'round';
    // The round caps add 1.5 at either end, so a dash of 2 shows as 5 with 11 between. The restore
    // below ends the dashes.
    context.setLineDash([2, 14]);
    circle(0.6 * height);
    context.stroke();
    context.restore();
    await yieldToMain(context);

    const box = { x: cx - width / 2, y: feet - height, w: width, h: height };
    await drawWithShadow(context, picture, box, { color: 'rgba(15, 23, 42, 0.45)', blur: 40, down: 18 });
  }
}
