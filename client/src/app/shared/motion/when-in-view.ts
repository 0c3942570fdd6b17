type Callback = () => void;

/** What waits to be seen. One observer serves the whole page and lives only while something waits. */
const waiting = new WeakMap<Element, Callback>();
const newcomers = new Set<Element>();
let count = 0;
let observer: IntersectionObserver | undefined;

/** Calls back once, when the element is first seen. Returns what cancels the wait. */
export function whenInView(element: Element, callback: Callback): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    callback();
    return () => undefined;
  }
  const wait = () => callback(); // another one each time, so that an old cancel leaves a new wait alone
  waiting.set(element, wait);
  count++;
  observer ??= new IntersectionObserver(report, { rootMargin: '0px 0px -12% 0px' });
  observer.observe(element);
  if (newcomers.size === 0) requestAnimationFrame(reportVisibleAtOnce);
  newcomers.add(element);

  return () => {
    if (waiting.get(element) === wait) release(element);
  };
}

function report(entries: IntersectionObserverEntry[]) {
  for (const { isIntersecting, target } of entries) if (isIntersecting) fire(target);
}

/** What is on the screen already need not wait until it passes the observer's line. */
function reportVisibleAtOnce() {
  const elements = [...newcomers];
  newcomers.clear();
  const seen = elements.filter(element => {
    const { top, bottom } = element.getBoundingClientRect();
    return top < innerHeight && bottom > 0;
  });
  seen.forEach(fire);
}

function fire(element: Element) {
  const callback = waiting.get(element);
  if (!callback) return;
  release(element);
  callback();
}

function release(element: Element) {
  waiting.delete(element);
  newcomers.delete(element);
  observer?.unobserve(element);
  if (--count > 0) return;
  observer?.disconnect();
  observer = undefined;
}
