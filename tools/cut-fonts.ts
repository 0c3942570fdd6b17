// Cuts out of the whole font the letters that stand on nearly every screen; client/src/styles/fonts.css
// loads the rest only where it is needed. Also cuts the faces for share images, which the app loads only
// then: all letters that a name may have. Run it when one of the sets changes. Its packages are needed for nothing
// else, so install them for the moment: npm install --no-save subset-font@2.9.0 dejavu-fonts-ttf@2.37.3
import { readFileSync, writeFileSync } from 'node:fs';
import subsetFont from 'subset-font';

const SOURCE = 'node_modules/vazirmatn/fonts/webfonts';
const WHOLE = readFileSync(`${SOURCE}/Vazirmatn[wght].woff2`);
const FOLDER = 'client/src/styles/fonts';
const SIGNS = 'node_modules/dejavu-fonts-ttf/ttf/DejaVuSans.ttf';
const SHARE_FOLDER = 'client/public/fonts';

const digits = '۰۱۲۳۴۵۶۷۸۹';
const core = [
  'ءآأؤئابپتثجچحخدذرزژسشصضطظعغفقکگلمنوهیًِّٔ',
  `${digits}،؛؟٪٫٬«»…–—−•·×`,
  '\u200c\u200d\u200e\u200f\u2066\u2067\u2069',
  ' !%()+-./0123456789:AKPX', // with the letters of "XP" and "APK"
].join('');
const latin = Array.from({ length: 95 }, (_, i) => String.fromCharCode(32 + i)).join('');
const shared = `${core}${latin}إةكىيھہۀەێۆڕڵڤڭٰٱَُْـ٠١٢٣٤٥٦٧٨٩‹›“”‘’`;
/** Of formulas. Not every device has them. */
const signs = [
  '⁰ⁱ⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿ₀₁₂₃₄₅₆₇₈₉₊₋₌₍₎ₐₑₒₓₙ⅓⅔←↑→↓↔⇌⇐⇒⇔ℓℕℝℤℚℂ′″△',
  '∀∂∃∅∆∇∈∉∋∏∑∓∘√∛∝∞∠∥∧∨∩∪∫∴∵∼≅≈≠≡≤≥≪≫⊂⊃⊄⊆⊇⊥⋅',
].join('');
// What joins, places and spaces the letters, and gives numbers equal widths.
const keepFeatures = 'ccmp isol init medi fina rlig liga calt mark mkmk kern curs locl tnum'.split(' ');

async function cut(name: string, text: string, wght: number | { min: number; max: number }) {
  const options = { targetFormat: 'woff2', noHinting: true, keepFeatures, variationAxes: { wght } };
  const font = await subsetFont(WHOLE, text, options);
  writeFileSync(`${FOLDER}/${name}.woff2`, font);
  const codes = [...new Set(text)].map(letter => letter.codePointAt(0)!).sort((one, other) => one - other);
  console.log(`${name}: ${(font.length / 1000).toFixed(1)} kB, unicode-range: ${ranges(codes)};`);
}

function ranges(codes: number[]) {
  const runs: [from: number, to: number][] = [];
  for (const code of codes) {
    const last = runs.at(-1);
    if (last?.[1] === code - 1) last[1] = code;
    else runs.push([code, code]);
  }
  const hex = (code: number) => code.toString(16).toUpperCase().padStart(4, '0');
  return runs.map(([from, to]) => `U+${hex(from)}${to > from ? `-${hex(to)}` : ''}`).join(', ');
}

await cut('vazirmatn-core', core, { min: 400, max: 800 });
await cut('vazirmatn-clock', `${digits}:`, 300);

const COPYRIGHT_AND_LICENSE = [0, 13, 14];
const signOptions = { targetFormat: 'woff2', noHinting: true, preserveNameIds: COPYRIGHT_AND_LICENSE };
writeFileSync(`${FOLDER}/signs.woff2`, await subsetFont(readFileSync(SIGNS), signs, signOptions));

for (const face of ['Regular', 'Medium', 'SemiBold', 'Bold', 'ExtraBold']) {
  const options = { targetFormat: 'woff2', noHinting: true, keepFeatures };
  const font = await subsetFont(readFileSync(`${SOURCE}/Vazirmatn-${face}.woff2`), shared, options);
  writeFileSync(`${SHARE_FOLDER}/Ravi-${face}.woff2`, font);
  console.log(`${face} for share images: ${(font.length / 1000).toFixed(1)} kB`);
}
