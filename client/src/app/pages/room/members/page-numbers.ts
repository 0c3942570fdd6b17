/** Which pages a pager offers: the ends, the current one and its neighbours. Null stands for a gap. */
export function pageNumbers(count: number, current: number): (number | null)[] {
  if (count <= 7) return Array.from({ length: count }, (_, page) => page);
  const last = count - 1;
  const offered = new Set([0, last, current]);
  for (const page of [current - 1, current + 1]) if (page > 0 && page < last) offered.add(page);
  if (current <= 2) for (const page of [1, 2, 3]) offered.add(page);
  if (current >= last - 2) for (const page of [last - 1, last - 2, last - 3]) offered.add(page);
  const pages = [...offered].sort((a, b) => a - b);
  return pages.flatMap((page, i) => (i > 0 && page - pages[i - 1]! > 1 ? [null, page] : [page]));
}
