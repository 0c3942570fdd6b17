import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { whenInView } from './when-in-view';

/** Reports only what a test lets it see. */
class Observer {
  static readonly alive = new Set<Observer>();
  private readonly watched = new Set<Element>();

  constructor(private readonly report: (entries: { isIntersecting: boolean; target: Element }[]) => void) {
    Observer.alive.add(this);
  }

  observe = (element: Element) => this.watched.add(element);
  unobserve = (element: Element) => this.watched.delete(element);
  disconnect = () => Observer.alive.delete(this);

  static see(target: Element) {
    for (const { watched, report } of Observer.alive) {
      if (watched.has(target)) report([{ isIntersecting: true, target }]);
    }
  }
}

/**
 * Asked for after the code's own frame request, so its callback runs later in the same frame and
 * the first report is done by then.
 */
const frame = () => new Promise(requestAnimationFrame);

function place(top: number) {
  const element = document.createElement('p');
  element.getBoundingClientRect = () => ({ top, bottom: top + 10 }) as DOMRect;
  return element;
}

beforeEach(() => vi.stubGlobal('IntersectionObserver', Observer));
afterEach(() => vi.unstubAllGlobals());

it('calls back once: on the next frame for what is on the screen, later for the rest', async () => {
  const seen: string[] = [];
  // The second lies across the lower edge, from 5 px above it to 5 px below: visible, though under
  // the observer's line, which is 12% higher.
  const [here, edge, below] = [place(10), place(innerHeight - 5), place(innerHeight + 100)];
  whenInView(here, () => seen.push('here'));
  whenInView(edge, () => seen.push('edge'));
  whenInView(below, () => seen.push('below'));
  expect([seen, Observer.alive.size]).toEqual([[], 1]);

  await frame();
  expect(seen).toEqual(['here', 'edge']);
  Observer.see(below);
  // The first sight has already released the element, so this one finds no observer that watches
  // it.
  Observer.see(below);
  expect(seen).toEqual(['here', 'edge', 'below']);
  expect(Observer.alive.size).toBe(0);
});

it('can be cancelled, also after it was done', async () => {
  const callback = vi.fn();
  const element = place(10);
  whenInView(element, callback)();
  await frame();
  expect([callback.mock.calls.length, Observer.alive.size]).toEqual([0, 0]);

  const cancel = whenInView(element, callback);
  await frame();
  const waits = whenInView(element, callback);
  // This cancel belongs to the first wait, which is over. The second wait has a function of its
  // own and still fires, which makes two calls.
  cancel();
  await frame();
  expect(callback).toHaveBeenCalledTimes(2);
  waits();
});

it('does not wait where nothing can tell', () => {
  vi.stubGlobal('IntersectionObserver', undefined);
  const callback = vi.fn();
  whenInView(place(9999), callback);
  expect(callback).toHaveBeenCalledOnce();
});
