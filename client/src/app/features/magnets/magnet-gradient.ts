/**
 * Turns an announcement's colour key into a CSS gradient, from a fixed table of colour pairs.
 */
const gradients = {
  dawn: ['#F97316', '#DB2777'],
  ocean: ['#0EA5E9', '#2563EB'],
  forest: ['#10B981', '#0F766E'],
  violet: ['#8B5CF6', '#4C1D95'],
  ember: ['#EF4444', '#7C2D12'],
  midnight: ['#1E293B', '#0B1120'],
  gold: ['#F59E0B', '#B45309'],
  candy: ['#EC4899', '#6366F1'],
} satisfies Record<string, [string, string]>;

/** The background of an announcement without a picture. */
export function magnetGradient(key: string | null): string {
  // Own keys only: 'constructor' is inherited by the table and has no pair to join. Null, '' and
  // unknown keys become dawn.
  const known = key && Object.hasOwn(gradients, key) ? (key as keyof typeof gradients) : 'dawn';
  return `linear-gradient(160deg, ${gradients[known].join(', ')})`;
}
