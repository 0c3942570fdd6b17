/** How the items of a ring stand around its middle, the first straight above it, the others clockwise. */
export function placeAround(index: number, count: number) {
  const angle = -90 + (index * 360) / count;
  return {
    pos: `translate(-50%, -50%) rotate(${angle}deg) translateX(272px) rotate(${-angle}deg)`,
    line: `rotate(${angle}deg)`,
  };
}
