// Draws the icons of the installed app from the logo, and Tavik for share images. Run it when either changes.
import { readFileSync } from 'node:fs';
import sharp from 'sharp';

const FOLDER = 'client/public';
const logo = readFileSync(`${FOLDER}/logo.svg`, 'utf8');
// Phones cut their own shape out of these, so the ground fills the square and the sign keeps off the edges.
const square = logo
  .replace('rx="18"', '')
  .replace('translate(8 5.6) scale(.8)', 'translate(13.3 11) scale(.62)');
// For dark surfaces: the sign alone, as large as the picture.
const white = logo.replace(/<rect.*\n/, '').replace(' transform="translate(8 5.6) scale(.8)"', '');

const draw = (svg: string, size: number, name: string) =>
  sharp(Buffer.from(svg), { density: (72 * size) / 64 })
    .resize(size)
    .png({ compressionLevel: 9, palette: true, colours: 16 }) // are plenty for two colours and their edges
    .toFile(`${FOLDER}/${name}.png`);

const drawTavik = (source: string, height: number, name: string) =>
  sharp(`tools/${source}.svg`, { density: 300 })
    .resize({ height })
    .png({ compressionLevel: 9, palette: true })
    .toFile(`${FOLDER}/${name}.png`);

await Promise.all([
  draw(logo, 144, 'logo'),
  draw(white, 104, 'logo-white'),
  ...[96, 192, 512].map(size => draw(logo, size, `icons/icon-${size}`)),
  draw(square, 180, 'icons/icon-180'),
  draw(square, 512, 'icons/icon-maskable-512'),
  drawTavik('character', 640, 'Ketavo-Character'), // as large as on any share image
  drawTavik('tavik', 520, 'tavik-character-md'),
  drawTavik('tavik-ok', 520, 'tavik-ok'),
]);
