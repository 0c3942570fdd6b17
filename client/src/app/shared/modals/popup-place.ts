export interface PopupSize {
  /** At least; it is as wide as the field. */
  width: number;
  height: number;
  /** How far it stays from the viewport's edges. */
  edge: number;
}

const GAP = 6;

/**
 * Where the list or calendar of a field opens, in px of the viewport: below the field, or above it where there is more
 * room, their right edges in line, and never over the viewport's edge.
 */
export function popupPlace(
  field: Pick<DOMRect, 'top' | 'bottom' | 'right' | 'width'>,
  viewport: { width: number; height: number },
  { width: leastWidth, height, edge }: PopupSize,
): { top: number; left: number; width: number } {
  const width = Math.max(field.width, leastWidth);
  const below = viewport.height - field.bottom;
  const fitsBelow = below >= height + GAP || below >= field.top;
  const top = fitsBelow ? field.bottom + GAP : Math.max(edge, field.top - height - GAP);
  return {
    top: Math.min(top, Math.max(edge, viewport.height - height - edge)),
    left: Math.min(Math.max(edge, field.right - width), Math.max(edge, viewport.width - width - edge)),
    width,
  };
}
