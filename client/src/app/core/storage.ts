/** The browser may refuse any access to its storage, and it may be full: then nothing is kept. */
export const storage = {
  read(key: string): string | null {
    return attempt(() => localStorage.getItem(key)) ?? null;
  },
  /** Whether the value is kept. */
  write(key: string, value: string): boolean {
    return attempt(() => (localStorage.setItem(key, value), true)) ?? false;
  },
  remove(key: string) {
    attempt(() => localStorage.removeItem(key));
  },
  /** The value stored as JSON, or undefined where there is none or it cannot be read. */
  readJson(key: string): unknown {
    return attempt(() => JSON.parse(localStorage.getItem(key) ?? '') as unknown);
  },
};

function attempt<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
