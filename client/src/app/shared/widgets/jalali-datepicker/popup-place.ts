const LEAST_WIDTH = 264;
const HEIGHT = 330;
const EDGE = 8;
const GAP = 6;

/**
 * Where the calendar of a field opens, in px of the viewport: below the field, or above it where there is more room,
 * their right edges in line, and never over the viewport's edge.
 */
export function popupPlace(
  field: Pick<DOMRect, 'top' | 'bottom' | 'right' | 'width'>,
  viewport: { width: number; height: number },
): { top: number; left: number; width: number } {
  const width = Math.max(field.width, LEAST_WIDTH);
  const below = viewport.height - field.bottom;
  const fitsBelow = below >= HEIGHT + GAP || below >= field.top;
  const top = fitsBelow ? field.bottom + GAP : Math.max(EDGE, field.top - HEIGHT - GAP);
  return {
    top: Math.min(top, Math.max(EDGE, viewport.height - HEIGHT - EDGE)),
    left: Math.min(Math.max(EDGE, field.right - width), Math.max(EDGE, viewport.width - width - EDGE)),
    width,
  };
}
