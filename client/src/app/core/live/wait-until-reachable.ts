/**
 * Calls back once, when the device is online and the page is seen, and never before this function has
 * returned. Returns what takes the wish back.
 */
export function waitUntilReachable(callback: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (!navigator.onLine || document.visibilityState === 'hidden') return;
      cancel();
      callback();
    });
  };
  const cancel = () => {
    clearTimeout(timer);
    removeEventListener('online', look);
    document.removeEventListener('visibilitychange', look);
  };
  addEventListener('online', look);
  document.addEventListener('visibilitychange', look);
  look();
  return cancel;
}
