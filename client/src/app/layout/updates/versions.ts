/** Negative when the first version is the older one. Only the leading digits of each part count. */
export function compareVersions(first: string, second: string): number {
  const [a, b] = [read(first), read(second)];
  for (let i = 0; i < Math.max(a.length, b.length); i++) {
    const difference = (a[i] ?? 0) - (b[i] ?? 0);
    if (difference) return difference;
  }
  return 0;
}

export function isOlderVersion(version: string, than: string): boolean {
  return compareVersions(version, than) < 0;
}

function read(version: string | null | undefined): number[] {
  return (version ?? '')
    .trim()
    .split('.')
    .map(part => parseInt(part, 10) || 0);
}
