/** Where the lowest header ends that holds on to the top of the window, in whole pixels; 0 without one. */
export function topStickyHeaderBottom(): number {
  const bottoms = Array.from(document.querySelectorAll('header'))
    .filter(header => ['sticky', 'fixed'].includes(getComputedStyle(header).position))
    .map(header => header.getBoundingClientRect())
    .filter(({ top, height }) => height > 0 && top <= 1)
    .map(({ bottom }) => Math.round(bottom));
  return Math.max(0, ...bottoms);
}
