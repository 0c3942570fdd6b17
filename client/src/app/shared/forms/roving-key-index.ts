/** Where a key leads in a line of choices that runs from right to left and has no end. Null for other keys. */
export function rovingKeyIndex(key: string, selected: number | null, count: number): number | null {
  switch (key) {
    case 'ArrowRight':
      return ((selected ?? 0) + count - 1) % count;
    case 'ArrowLeft':
      return selected === null ? 0 : (selected + 1) % count;
    case 'Home':
      return 0;
    case 'End':
      return count - 1;
    default:
      return null;
  }
}
