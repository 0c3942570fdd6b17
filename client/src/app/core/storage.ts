/** The browser may refuse any access to its storage, and it may be full: then nothing is kept. */
function guarded(area: () => Storage) {
  let isClosed = false;
  return {
    read(key: string): string | null {
      return attempt(() => area().getItem(key)) ?? null;
    },
    /** Whether the value is kept. */
    write(key: string, value: string): boolean {
      return !isClosed && (attempt(() => (area().setItem(key, value), true)) ?? false);
    },
    remove(key: string) {
      attempt(() => area().removeItem(key));
    },
    /** Whatever has a name that begins like this. */
    removeAll(prefix: string) {
      attempt(() => {
        for (const key of Object.keys(area())) if (key.startsWith(prefix)) area().removeItem(key);
      });
    },
    /** The value stored as JSON, or undefined where there is none or it cannot be read. */
    readJson(key: string): unknown {
      return attempt(() => JSON.parse(area().getItem(key) ?? '') as unknown);
    },
    /**
     * By name first: where two tabs clear at once, Chromium goes on showing one of them what it had just written.
     */
    clear() {
      this.removeAll('');
      attempt(() => area().clear());
    },
    /** Nothing is kept any more until the page is loaded anew. */
    close() {
      isClosed = true;
    },
  };
}

/** Of this device. */
export const storage = guarded(() => localStorage);
/** Of this tab, and gone with it. */
export const tabStorage = guarded(() => sessionStorage);

function attempt<T>(access: () => T): T | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
