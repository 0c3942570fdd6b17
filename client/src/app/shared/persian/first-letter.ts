/** What stands for a name that has no picture. */
export const firstLetter = (name: string | null | undefined): string => [...(name ?? '').trim()][0] ?? '؟';
