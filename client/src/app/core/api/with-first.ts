/** The list with this item first, and only once: a reload may have brought it before its save was answered. */
export function withFirst<Item extends { id: string }>(items: readonly Item[], item: Item): Item[] {
  return [item, ...items.filter(({ id }) => id !== item.id)];
}
