/**
 * Loads a part of the app. Chromium remembers until the next reload that a module didn't come, however good
 * the connection is since then; asked for under another address, it comes.
 */
export async function loadModule<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load();
  } catch (failure) {
    const address = /https?:\S+\.js/.exec(String(failure))?.[0];
    if (!address) throw failure;
    return (await import(`${address}?again=${Date.now()}`)) as T;
  }
}
