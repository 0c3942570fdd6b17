import { randomId } from '#app/core/api/new-id';

/** Not known to TypeScript yet. */
interface CloseWatcher {
  onclose: (() => void) | null;
  destroy(): void;
}

/** On a computer it tells of Escape only. */
const closeWatcher = () =>
  /Android/.test(navigator.userAgent)
    ? (window as { CloseWatcher?: new () => CloseWatcher }).CloseWatcher
    : undefined;

/** Whether the browser tells of its Back by itself, to native dialogs too. */
export const tellsOfBack = () => !!closeWatcher();

/**
 * Calls `close` when the browser is asked to go back, which would leave the page otherwise. Returns what ends it.
 */
export function onBackGesture(close: () => void): () => void {
  const Watcher = closeWatcher();
  if (!Watcher) return onHistoryBack(close);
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

/** Of the history's entries: `above` is one more for the same page, to be left by Back while a panel is open. */
interface Entry {
  above?: string;
  below?: string;
}

const entry = () => (history.state ?? {}) as Entry;
/** The newest comes last. */
const panels: (() => void)[] = [];
/** The entry above the page's own in which the history stands, also after the page was loaded anew. */
let place = entry().above;
// Before the router, and before any panel opens: an earlier run of the page may have left such an entry.
addEventListener('popstate', passEntry, { capture: true });

/**
 * The entry stays when the panel is gone, as taking it back could meet a navigation. Whoever then goes back passes
 * through to the page before.
 */
function onHistoryBack(close: () => void): () => void {
  if (!entry().above) addEntry();
  const panel = () => close();
  panels.push(panel);
  return () => void panels.splice(panels.indexOf(panel), 1);
}

function addEntry() {
  place = randomId();
  history.replaceState({ ...history.state, below: place }, '');
  history.pushState({ ...history.state, below: undefined, above: place }, '');
}

function passEntry(event: PopStateEvent) {
  const { above, below } = entry();
  const isBack = !!below && below === place;
  place = above;
  if (!isBack) return;
  event.stopImmediatePropagation();
  const panel = panels.at(-1);
  if (!panel) return history.back();
  addEntry();
  panel();
}
