/** The pictures behind scene themes: gradients that fit any screen, and small tiles laid over them. */

const glow = (place: string, color: string, reach = 70) =>
  `radial-gradient(${place}, ${color}, transparent ${reach}%)`;
/** A square tile. */
function tile(size: number, content: string): string {
  const drawing = `<svg xmlns='http://www.w3.org/2000/svg' width='${size}' height='${size}'>${content}</svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(drawing)}")`;
}

const lines = (path: string, color: string, width: number) =>
  tile(130, `<path d='${path}' stroke='${color}' stroke-width='${width}' stroke-linecap='round'/>`);
const repeat = (times: number, path: (index: number) => string) =>
  Array.from({ length: times }, (_, i) => path(i)).join('');

export const backdrops = {
  'aurora-night': [
    glow('86% 56% at 88% -4%', 'rgba(52,211,153,0.22)'),
    glow('72% 54% at 4% 2%', 'rgba(99,102,241,0.3)'),
    glow('90% 48% at 50% 108%', 'rgba(30,64,175,0.4)'),
    'linear-gradient(#070B18, #0B1330 50%, #070B18)',
  ].join(),
  'deep-ocean': [
    glow('96% 60% at 50% -8%', 'rgba(34,211,238,0.16)'),
    glow('64% 56% at -8% 46%', 'rgba(20,184,166,0.11)'),
    'linear-gradient(#04101A, #062232 45%, #030C14)',
  ].join(),
  'sand-dune': [
    glow('84% 54% at 90% -4%', 'rgba(251,191,36,0.18)'),
    glow('84% 52% at 0% 106%', 'rgba(194,65,12,0.36)'),
    'linear-gradient(#150E06, #2A1A09 55%, #100A04)',
  ].join(),
  'sakura-dusk': [
    glow('80% 54% at 90% -4%', 'rgba(244,114,182,0.26)'),
    glow('78% 50% at 0% 106%', 'rgba(190,18,60,0.3)'),
    'linear-gradient(#140813, #2A0F24 50%, #0D050D)',
  ].join(),
  carbon: [
    glow('90% 50% at 50% -12%', 'rgba(161,161,170,0.22)'),
    'linear-gradient(#0B0B0D, #141416 50%, #08080A)',
  ].join(),
  starfield: [
    glow('74% 56% at 12% 2%', 'rgba(99,102,241,0.32)'),
    glow('60% 46% at 92% 100%', 'rgba(34,211,238,0.2)'),
    'linear-gradient(#05050F, #0D0B24 50%, #030308)',
  ].join(),
};

/** Each repeats after 130 px, so a line leaves a tile where it enters the next. */
export const overlays: Partial<Record<keyof typeof backdrops, string>> = {
  'deep-ocean': lines(
    repeat(7, i => `M${i * 26 - 13} 0l-26 130`),
    'rgba(186,230,253,.1)',
    2,
  ),
  'sakura-dusk': lines(
    repeat(25, i => `M${13 + 26 * (i % 5)} ${13 + 26 * Math.floor(i / 5)}h0`),
    'rgba(249,168,212,.4)',
    2,
  ),
  carbon: lines(
    repeat(20, i => `M${i * 13 - 130} 130l130-130`),
    'rgba(255,255,255,.06)',
    1,
  ),
  // The page gives the second tile another size, so that the sky does not seem to repeat.
  starfield: [
    lines('M18 22h0M97 9h0M64 58h0M116 84h0M35 108h0', 'rgba(255,255,255,.9)', 1.6),
    lines('M50 31h0M12 73h0M88 99h0M121 40h0', 'rgba(165,180,252,.9)', 2.4),
  ].join(),
};

/** A little noise, which keeps the wide gradients from showing bands. */
export const sceneGrain = tile(
  140,
  "<filter id='n'><feTurbulence type='fractalNoise' baseFrequency='.85' numOctaves='3'/></filter>" +
    "<rect width='140' height='140' filter='url(#n)' opacity='.035'/>",
);
