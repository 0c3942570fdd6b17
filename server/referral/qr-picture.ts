import qrcode from 'qrcode';
import sharp from 'sharp';

const MARGIN = 1;

/** A text as a square PNG. Drawn outside the main thread, which a large one would hold up for a quarter of a second. */
export function qrPicture(text: string, pixels: number): Promise<Buffer> {
  const { modules } = qrcode.create(text, { errorCorrectionLevel: 'M' });
  const side = modules.size + 2 * MARGIN;
  const squares = Buffer.alloc(side * side, 255);
  for (const [index, isDark] of modules.data.entries()) {
    const [row, column] = [Math.floor(index / modules.size), index % modules.size];
    if (isDark) squares[(row + MARGIN) * side + column + MARGIN] = 0;
  }
  return sharp(squares, { raw: { width: side, height: side, channels: 1 } })
    .resize(pixels, pixels, { kernel: 'nearest' })
    .toColourspace('b-w')
    .png()
    .toBuffer();
}
