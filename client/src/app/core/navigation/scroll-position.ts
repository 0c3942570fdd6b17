export interface ScrollPosition {
  top: number;
  /** The key of the first item in view, and how far below the upper edge it stood. */
  key: string | null;
  offset: number;
  /** The key of the item that was opened from here. */
  opened: string | null;
}

const TIMEOUT_FRAMES = 180; // frames, about 3 s
const HIGHLIGHT = 1600; // ms, as long as the style of .scroll-return takes

export function nearestKey(target: EventTarget | null): string | null {
  const item = target instanceof Element ? target.closest('[data-scroll-key]') : null;
  return item?.getAttribute('data-scroll-key') ?? null;
}

export function scrollPositionOf(scroller: HTMLElement): Omit<ScrollPosition, 'opened'> {
  const edge = scroller.getBoundingClientRect().top;
  for (const item of scroller.querySelectorAll('[data-scroll-key]')) {
    const { top, bottom } = item.getBoundingClientRect();
    if (bottom > edge + 1) return { top: scroller.scrollTop, key: nearestKey(item), offset: top - edge };
  }
  return { top: scroller.scrollTop, key: null, offset: 0 };
}

/** Waits until the page has loaded enough, and gives way when the user scrolls. Returns what ends it early. */
export function restoreScroll(scroller: HTMLElement, { top, key, offset, opened }: ScrollPosition) {
  let frames = 0;
  let next = requestAnimationFrame(attempt);
  const stop = () => {
    cancelAnimationFrame(next);
    scroller.removeEventListener('wheel', stop);
    scroller.removeEventListener('touchstart', stop);
  };
  scroller.addEventListener('wheel', stop, { passive: true });
  scroller.addEventListener('touchstart', stop, { passive: true });
  return stop;

  function attempt() {
    const item = find(scroller, key);
    const isTallEnough = scroller.scrollHeight - scroller.clientHeight >= top;
    if (!item && !isTallEnough && ++frames < TIMEOUT_FRAMES) {
      next = requestAnimationFrame(attempt);
      return;
    }
    if (item) {
      const now = item.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
      scroller.scrollTop += now - offset;
    } else scroller.scrollTop = top;
    mark(find(scroller, opened));
    stop();
  }
}

function find(scroller: HTMLElement, key: string | null): HTMLElement | null {
  if (key === null) return null;
  const items = scroller.querySelectorAll<HTMLElement>('[data-scroll-key]');
  return [...items].find(item => nearestKey(item) === key) ?? null;
}

let unmark: ReturnType<typeof setTimeout> | undefined;

function mark(item: HTMLElement | null) {
  if (!item) return;
  clearTimeout(unmark);
  document.querySelector('.scroll-return')?.classList.remove('scroll-return');
  item.classList.add('scroll-return');
  unmark = setTimeout(() => item.classList.remove('scroll-return'), HIGHLIGHT);
}
