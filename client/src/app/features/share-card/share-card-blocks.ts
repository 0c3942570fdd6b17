/*
 * Builds the list of blocks that make up a share card, each with a height known beforehand and a
 * function that draws it from a given top. Nothing is painted until a block's `draw` is called.
 * The blocks share the context, the layout and small helpers for text and icons. They count on the
 * caller for centred text and for a save and restore around each `draw`, since they leave clips,
 * fonts and baselines changed.
 */
import { toPersianDigits } from '#contract/rules/digits';
import { type Drawing, roundRect, withStops } from '#app/shared/canvas/canvas-shapes';
import { shareFont } from '#app/shared/canvas/share-fonts';
import { formatSignedNumber } from '#app/shared/persian/numbers';
import { drawAvatar } from './share-card-avatar';
import { NO_NAME, type ShareCardData, type ShareCardLayout, SHOWN_BADGES } from './share-card-layout';
import { ellipsize, fitFont } from './share-card-text';

type Picture = HTMLImageElement | ImageBitmap;

/** Pictures on the card. One that is missing is left out. */
export interface ShareCardAssets {
  /**
   * Null shows the first letter of the name instead.
   */
  avatar: Picture | null;
  logo: Picture | null;
  /**
   * By icon name. A name that is not in the map leaves its place empty.
   */
  icons: ReadonlyMap<string, Picture>;
  /** Where the app is found, as people write it. */
  site: string;
}

/**
 * The height has to cover all that `draw` paints, as the next block is placed by it. Both are in
 * layout units.
 */
interface Block {
  height: number;
  draw(top: number): void;
}

export const LEVEL_ICON = { name: 'star', size: 30, color: '#7C2D12' };
export const BADGE_ICON = { size: 40, color: '#FFFFFF' };

const GAP = 20; // between tiles, and between badges
const PILL = 58;
const PALE = (opacity: number) => `rgba(219,234,254,${opacity})`;

/** What stands on the card, from above. Who has not studied yet gets an invitation in place of zeros. */
export function shareCardBlocks(
  context: Drawing,
  layout: ShareCardLayout,
  data: ShareCardData,
  assets: ShareCardAssets,
): Block[] {
  const { w, margin, logo, avatarR, nameFont, userFont, heroFont, cardH, badge } = layout;
  // All three must be zero: a streak of 1 is enough to show the figures. Points do not count here.
  const isFresh = data.totalStudyMinutes === 0 && data.todayMinutes === 0 && data.streak === 0;
  const badges = data.badges.slice(0, SHOWN_BADGES);
  const textWidth = w - 2 * margin;
  // Without a font, the one set last stays in use; several blocks measure first and rely on that.
  // The x is the middle of the text.
  const write = (text: string, x: number, y: number, color: string, font?: string) => {
    if (font) context.font = font;
    context.fillStyle = color;
    context.fillText(text, x, y);
  };
  const drawIcon = (name: string, x: number, y: number, size: number) => {
    const icon = assets.icons.get(name);
    if (icon) context.drawImage(icon, x - size / 2, y - size / 2, size, size);
  };

  const brand: Block = {
    height: logo,
    draw(top) {
      const name = 'کتاوو';
      const middle = top + logo / 2;
      context.font = shareFont(800, layout.brandFont);
      context.textBaseline = 'middle';
      const width = context.measureText(name).width;
      // Centres logo, gap and name as one group. On a width of 1080 with a logo of 96 and a name
      // of 204, the group is 318 wide and starts at 381.
      const left = w / 2 - (logo + 18 + width) / 2;
      // Comes before the clip, which would hide the name, and leaves the white fill that the tile
      // without a logo picture uses.
      write(name, left + logo + 18 + width / 2, middle + 2, '#FFFFFF');
      roundRect(context, left, top, logo, logo, 0.24 * logo);
      if (assets.logo) {
        context.clip();
        context.drawImage(assets.logo, left, top, logo, logo);
      } else {
        context.fill();
        write('ک', left + logo / 2, middle + 2, '#1D4ED8', shareFont(800, 0.6 * logo));
      }
    },
  };

  // The ring reaches 26 beyond the radius (20 plus half its line of 12), so 32 leaves 6 free
  // around it.
  const avatar: Block = {
    height: 2 * (avatarR + 32),
    draw: top => drawAvatar(context, w / 2, top + avatarR + 32, avatarR, data, assets.avatar),
  };

  const name: Block = {
    height: 1.2 * nameFont,
    draw(top) {
      const text = data.fullName || NO_NAME;
      context.textBaseline = 'middle';
      // The font must be set before `ellipsize` measures the text; what is still too wide at the
      // smallest size gets shortened.
      fitFont(context, text, textWidth, 800, nameFont, 0.6);
      write(ellipsize(context, text, textWidth), w / 2, top + 0.6 * nameFont, '#FFFFFF');
    },
  };

  const handle: Block = {
    height: 1.3 * userFont,
    draw(top) {
      const text = `@${data.username}`;
      context.textBaseline = 'middle';
      // In the card's right-to-left direction the @ would land on the wrong side of a Latin name.
      context.direction = 'ltr';
      fitFont(context, text, textWidth, 500, userFont, 0.6);
      write(ellipsize(context, text, textWidth), w / 2, top + 0.65 * userFont, PALE(0.92));
    },
  };

  const level: Block = {
    height: PILL,
    draw(top) {
      const text = `سطح ${toPersianDigits(data.level)}`;
      const { name: star, size, color } = LEVEL_ICON;
      context.font = shareFont(800, 30);
      const textWide = context.measureText(text).width;
      // Text, icon, 12 between them and 30 of padding at both ends: a text of 120 gives a pill of
      // 222.
      const width = textWide + size + 12 + 2 * 30;
      const left = (w - width) / 2;
      const middle = top + PILL / 2 + 1;
      const gold = context.createLinearGradient(left, 0, left + width, 0);
      context.fillStyle = withStops(gold, [0, '#F59E0B'], [1, '#FBBF24']);
      roundRect(context, left, top, width, PILL, PILL / 2);
      context.fill();
      context.textBaseline = 'middle';
      // Moves the text right by half of what icon and gap take, here 21, so that both together are
      // centred. The icon then sits to its left, after the text for a right-to-left reader.
      const x = w / 2 + (size + 12) / 2;
      write(text, x, middle, color);
      drawIcon(star, x - textWide / 2 - 12 - size / 2, middle, size);
    },
  };

  const invitation: Block = {
    height: 1.05 * heroFont,
    draw(top) {
      // Three lines share the height of one big number. For a hero font of 200 the size is 60, the
      // baselines lie at 66, 138 and 198, and the block is 210 high.
      const size = Math.round(0.3 * heroFont);
      write('سفر یادگیری من', w / 2, top + 1.1 * size, '#FFFFFF', shareFont(800, size));
      write('تازه شروع شده', w / 2, top + 2.3 * size, '#FFFFFF');
      const small = shareFont(600, Math.round(0.7 * size));
      write('همراهم باش!', w / 2, top + 3.3 * size, PALE(0.92), small);
    },
  };

  const today: Block = {
    height: 44 + 0.86 * heroFont,
    draw(top) {
      write('مطالعه امروز', w / 2, top + 30, PALE(0.9), shareFont(600, 30));
      const baseline = top + 44 + 0.74 * heroFont;
      const number = toPersianDigits(data.todayMinutes);
      const unit = 'دقیقه';
      const numberFont = shareFont(800, heroFont);
      const unitFont = shareFont(600, Math.round(0.24 * heroFont));
      // Number and unit are measured in their own fonts. The unit comes second, so its font is
      // still set when it is written first.
      context.font = numberFont;
      const numberWidth = context.measureText(number).width;
      context.font = unitFont;
      const unitWidth = context.measureText(unit).width;
      // The unit stands on the left and the number on the right, where reading begins.
      const left = w / 2 - (numberWidth + GAP + unitWidth) / 2;
      write(unit, left + unitWidth / 2, baseline, PALE(0.92));
      write(number, left + unitWidth + GAP + numberWidth / 2, baseline, '#FFFFFF', numberFont);
    },
  };

  const tiles: Block = {
    height: cardH,
    draw(top) {
      // Three tiles and two gaps fill the text width: 940 gives tiles of 300.
      const width = (textWidth - 2 * GAP) / 3;
      const figures = [
        [toPersianDigits(data.streak), 'روز پیاپی'],
        [toPersianDigits(Math.floor(data.totalStudyMinutes / 60)), 'ساعت مطالعه'],
        [formatSignedNumber(data.totalXp), 'امتیاز'],
      ] as const;
      figures.forEach(([value, label], i) => {
        // Counts from the right edge, so the first figure is read first. With a width of 1080 and
        // a margin of 70, the tiles start at 710, 390 and 70.
        const left = w - margin - width - i * (width + GAP);
        const baseline = top + 0.5 * cardH;
        roundRect(context, left, top, width, cardH, 28);
        fillAndOutline(context, 0.13, 0.24);
        // Leaves 14 free on both sides of the value.
        fitFont(context, value, width - 28, 800, layout.cardValue, 0.55);
        write(value, left + width / 2, baseline, '#FFFFFF');
        write(label, left + width / 2, baseline + 44, PALE(0.88), shareFont(500, 26));
      });
    },
  };

  const earned: Block = {
    height: 40 + badge,
    draw(top) {
      const middle = top + 40 + badge / 2;
      // The middle of the rightmost badge. Three badges of 90 lie at 110 right of the centre, on
      // it and 110 left of it.
      const first = w / 2 + ((badges.length - 1) * (badge + GAP)) / 2;
      badges.forEach(({ icon }, i) => {
        const x = first - i * (badge + GAP);
        context.beginPath();
        context.arc(x, middle, badge / 2, 0, 2 * Math.PI);
        fillAndOutline(context, 0.15, 0.3);
        drawIcon(icon, x, middle, BADGE_ICON.size);
      });
    },
  };

  const footer: Block = {
    height: 40,
    draw(top) {
      context.strokeStyle = 'rgba(255,255,255,0.16)';
      context.lineWidth = 2;
      context.beginPath();
      context.moveTo(0.38 * w, top);
      context.lineTo(0.62 * w, top);
      context.stroke();
      write(assets.site, w / 2, top + 38, PALE(0.8), shareFont(500, 28));
    },
  };

  // Without badges the block is left out altogether, so that it takes up neither height nor a gap.
  const progress = [today, tiles, ...(badges.length ? [earned] : [])];
  return [
    brand,
    avatar,
    name,
    ...(data.username ? [handle] : []),
    level,
    ...(isFresh ? [invitation] : progress),
    footer,
  ];
}

/**
 * Works on the current path, so the shape has to be set right before the call. It leaves a
 * translucent fill behind, which `write` replaces with its own colour.
 */
function fillAndOutline(context: Drawing, inside: number, line: number) {
  context.fillStyle = `rgba(255,255,255,${inside})`;
  context.fill();
  context.strokeStyle = `rgba(255,255,255,${line})`;
  context.lineWidth = 2;
  context.stroke();
}
