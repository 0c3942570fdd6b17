/** As far as the widest surface reaches. */
const REACH = 4000;

const each = <T>(step: number, from: number, to: number, make: (x: number, index: number) => T): T[] =>
  Array.from({ length: Math.ceil((to - from) / step) }, (_, index) => make(from + index * step, index));
const at = (values: readonly number[], index: number) => values[index % values.length]!;

/** 360 by 18: snow that hangs over the upper edge. */
export const snowCap =
  'M0 0H360V3' +
  each(18, 0, 360, (_, k) => {
    const i = 20 - k;
    return `Q${18 * i - 9} ${3 + at([7, 12, 8, 14, 9, 11], i)} ${18 * (i - 1)} 3`;
  }).join('') +
  'Z';

/** 20 high: the wire, and the bulbs of each colour as dots. */
export const wire = `M0 6Q30 18 60 6${each(60, 120, REACH, x => `T${x} 6`).join('')}`;
export const bulbs = ['#ffe27a', '#ff9fc3', '#9fd0ff', '#9be8a8'].map((color, colorIndex) => ({
  color,
  dots: each(30, 18, REACH, (x, i) =>
    i % 4 === colorIndex ? `M${i % 12 === 11 ? x - 2 : x} ${at([11, 14, 10, 15, 10, 14], i)}h0` : '',
  ).join(''),
}));

/** 44 high: the leaves of each colour. */
export const leafPile = ['var(--sx-accent)', 'var(--sx-accent-2)', '#f4b73f'].map((color, colorIndex) => ({
  color,
  leaves: each(17, 6, REACH, (x, t) => (t % 3 === colorIndex ? leaf(x, t) : '')).join(''),
}));

function leaf(x: number, t: number): string {
  const y = 34 + at([0, 3, -2, 4, 1], t);
  const turn = (at([-40, 25, 70, -15, 50, -65], t) * Math.PI) / 180;
  const point = (px: number, py: number) =>
    [x + px * Math.cos(turn) - py * Math.sin(turn), y + px * Math.sin(turn) + py * Math.cos(turn)]
      .map(Math.round)
      .join(' ');
  return `M${point(0, -9)}Q${point(8, -2)} ${point(0, 9)}Q${point(-8, -2)} ${point(0, -9)}`;
}

/** 30 high. */
export const grass = each(11, 4, REACH, (x, i) => {
  const height = at([10, 15, 8, 13, 17, 9], i);
  return `M${x} 30l3-${height} 4 ${height}z`;
}).join('');

/** 720 by 24, and the same again after each 90. */
export const wave = `M0 10${each(90, 0, 720, x => `Q${x + 22} 0 ${x + 45} 10T${x + 90} 10`).join('')}V24H0Z`;
