/** Not known to TypeScript yet. */
interface CloseWatcher {
  onclose: (() => void) | null;
  destroy(): void;
}

/**
 * Calls `close` when the browser on a phone is asked to go back, which would leave the page otherwise. Native dialogs
 * have this by themselves. Returns what ends it.
 */
export function onBackGesture(close: () => void): () => void {
  const { CloseWatcher: Watcher } = window as { CloseWatcher?: new () => CloseWatcher };
  if (!Watcher) return () => undefined;
  let watcher: CloseWatcher;
  const watch = () => {
    watcher = new Watcher();
    watcher.onclose = () => {
      watch(); // each hears of one request, and the panel may stay
      close();
    };
  };
  watch();
  return () => watcher.destroy();
}
