type Fields = Record<string, unknown>;

const known = new WeakMap<object, Set<string>>();

/**
 * In which fields the form's record differs from the one that the form began with, or has differed when this was asked
 * before: that try may have been stored though its answer was lost.
 */
export function editedFields(before: object, now: object): string[] {
  const [old, current] = [before as Fields, now as Fields];
  const edited = known.get(before) ?? new Set();
  known.set(before, edited);
  for (const name of Object.keys({ ...old, ...current })) {
    if (JSON.stringify(old[name] ?? null) !== JSON.stringify(current[name] ?? null)) edited.add(name);
  }
  return [...edited];
}
