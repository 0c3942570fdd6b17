const TINTS = ['primary', 'success', 'purple', 'warning'];

/** The colour of whatever has this id: always the same one. */
export function tintOf(id: string | null): string {
  const sum = Array.from({ length: id?.length ?? 0 }, (_, i) => id!.charCodeAt(i)).reduce((a, b) => a + b, 0);
  return `var(--color-${TINTS[sum % TINTS.length]})`;
}
