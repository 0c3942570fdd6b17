// Draws the pictures that messengers show beside a link to the app. Run it when the logo or the words change:
// `node --import tsx tools/draw-link-pictures.ts`
import { chromium } from '@playwright/test';
import { mkdirSync, readFileSync } from 'node:fs';
import sharp from 'sharp';
import { findBrowser } from '../e2e/browser';

const FOLDER = 'client/public/links';
/**
 * The page below repeats these numbers in its body and its drawing, so change them together: the
 * screenshot takes in just this viewport.
 */
const SIZE = { width: 1200, height: 630 };
const FONT = 'node_modules/@fontsource-variable/vazirmatn/files/vazirmatn-arabic-wght-normal.woff2';
const logo = readFileSync('client/public/logo.svg', 'utf8');

/**
 * Everything scales with the size around the centre (x, y). At 0, 0 and size 100 the head has
 * radius 30 around y = -22, and the shoulders are a half ellipse 110 wide, from y = 62 up to 12,
 * just below the head.
 */
const person = (x: number, y: number, size: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${size}" fill="${fill}" /><circle cx="${x}" cy="${y - size * 0.22}" r="${size * 0.3}" fill="#fff" /><path d="M${x - size * 0.55} ${y + size * 0.62}a${size * 0.55} ${size * 0.5} 0 0 1 ${size * 1.1} 0z" fill="#fff" />`;

/** By file name: the two lines of text, and the signs on the pen dot. */
const pictures: Record<string, [title: string, text: string, signs: string]> = {
  app: [
    'سیستم‌عامل یادگیری تو',
    'تایمر، برنامه، فلش‌کارت و اتاق مطالعه',
    logo.replace('<svg', '<svg x="-95" y="-95" width="190" height="190"'),
  ],
  profile: ['یک کتاوویی را بشناس', 'پروفایل و مسیر مطالعه‌اش را ببین', person(0, 0, 100, '#2F4380')],
  invitation: [
    'به کتاوو دعوت شده‌ای',
    'با دوستت درس بخوان و پیشرفت کن',
    `${person(-58, 0, 76, '#0F766E')}${person(62, 0, 76, '#B45309')}`,
  ],
  room: [
    'جایت در اتاق خالی است',
    'با هم درس بخوانید',
    `${person(0, -66, 58, '#2F4380')}${person(-76, 50, 58, '#0F766E')}${person(76, 50, 58, '#B45309')}`,
  ],
};

/**
 * The signs lie in a group moved to (270, 310), so their coordinates count from the middle of the
 * pen dot, not from the corner of the picture. The font goes in as data because a page set from
 * text has no address from which a relative path could be found. The texts land in the markup as
 * they are, so a < or & in them needs its entity.
 */
const page = ([title, text, signs]: [
  string,
  string,
  string,
]) => `<!doctype html><html lang="fa" dir="rtl"><style>
  @font-face { font-family: V; src: url(data:font/woff2;base64,${readFileSync(FONT, 'base64')}); font-weight: 100 900; }
  body { margin: 0; width: 1200px; height: 630px; background: #FBF3E4; color: #14213D; font-family: V; position: relative; overflow: hidden; }
  .art { position: absolute; left: 0; top: 0; }
  .words { position: absolute; right: 80px; top: 0; width: 620px; height: 100%; display: flex; flex-direction: column; justify-content: center; }
  h1 { margin: 0 0 16px; font-size: 62px; text-wrap: balance; font-weight: 800; line-height: 1.45; }
  p { margin: 0; font-size: 34px; color: #475569; line-height: 1.7; }
  .name { position: absolute; right: 80px; top: 56px; display: flex; align-items: center; gap: 16px; font-size: 34px; font-weight: 700; }
  .name svg { width: 56px; height: 56px; }
</style><svg class="art" width="1200" height="630">
  <path d="M0 560C260 520 420 600 700 560S1040 520 1200 556" stroke="#2563EB" stroke-width="3" fill="none" opacity=".5" />
  <g transform="translate(270 310)"><rect x="-155" y="-155" width="310" height="310" rx="58" fill="#FFD9A8" transform="rotate(45)" />${signs}</g>
</svg><div class="name">${logo}کتاوو</div><div class="words"><h1>${title}</h1><p>${text}</p></div></html>`;

mkdirSync(FOLDER, { recursive: true });
const browser = await chromium.launch({ executablePath: await findBrowser() });
const tab = await browser.newPage({ viewport: SIZE });
// One tab serves all pictures, so they must come one after the other: the next content replaces
// the last.
for (const [name, content] of Object.entries(pictures)) {
  await tab.setContent(page(content));
  // Without this wait the screenshot could show the words in a fallback font, or not at all, while
  // the embedded one is still being decoded.
  await tab.evaluate(() => document.fonts.ready);
  await sharp(await tab.screenshot())
    .png({ compressionLevel: 9, palette: true, colours: 128 })
    .toFile(`${FOLDER}/${name}.png`);
}
// The browser is a process of its own and would otherwise keep running beside the script.
await browser.close();
