/** Shapes as path data, for drawings on a square of 24 by 24. */

export function circle(x: number, y: number, radius: number): string {
  return oval(x, y, radius, radius);
}

/** Turned clockwise by the given degrees. */
export function oval(x: number, y: number, across: number, down: number, turn = 0): string {
  const angle = (turn * Math.PI) / 180;
  const [dx, dy] = [round(across * Math.cos(angle)), round(across * Math.sin(angle))];
  const half = `a${across} ${down} ${turn} 1 0 `;
  return `M${round(x - dx)} ${round(y - dy)}${half}${2 * dx} ${2 * dy}${half}${-2 * dx} ${-2 * dy}z`;
}

export function box(x: number, y: number, width: number, height: number, corner: number): string {
  const arc = `a${corner} ${corner} 0 0 1 `;
  const [w, h] = [round(width - 2 * corner), round(height - 2 * corner)];
  return (
    `M${round(x + corner)} ${y}h${w}${arc}${corner} ${corner}v${h}${arc}${-corner} ${corner}` +
    `h${-w}${arc}${-corner} ${-corner}v${-h}${arc}${corner} ${-corner}z`
  );
}

/** The pen dot, which stands wherever a drawing needs a dot. */
export function dot(x: number, y: number, size = 0.5): string {
  return `M${x} ${round(y - size)}l${size} ${size}-${size} ${size}-${size}-${size}z`;
}

function round(value: number): number {
  return Math.round(value * 100) / 100;
}
