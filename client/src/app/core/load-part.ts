const FIRST_PAUSE_MS = 3000;
const LONGEST_PAUSE_MS = 20_000;

/**
 * Loads a part of the app that is needed in any case. A bad line may lose its files, so it tries until they are
 * here, or until nobody wants them any more.
 */
export async function loadPart<Part>(
  load: () => Promise<Part>,
  isWanted: () => boolean = () => true,
): Promise<Part | null> {
  for (let pause = FIRST_PAUSE_MS; isWanted(); pause = Math.min(2 * pause, LONGEST_PAUSE_MS)) {
    try {
      return await load();
    } catch {
      await new Promise(resolve => setTimeout(resolve, pause)); // offline, perhaps
    }
  }
  return null;
}
