/** Taps within so many ms and px of each other belong together. Of a mouse's clicks the system knows it. */
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_PX = 30;
const GRID_PX = 15;

const CONTROLS = 'a, button, input, label, select, summary, textarea, [role="option"]';
const STATES = ['aria-label', 'aria-checked', 'aria-expanded', 'aria-pressed', 'href'];

interface Seen {
  meaning: string;
  x: number;
  y: number;
}

/**
 * The second press of a double tap counts only on what stood there when the first was made, and meant the same. What
 * moved up, opened or changed since then was not meant. `data-about` tells apart what controls with the same words
 * are about, as the question that an answer belongs to. `render` draws at once what the first press has changed, as on
 * a slow phone the second one may come before.
 */
export function watchDoubleTaps(render: () => void) {
  let isPressed = false;
  let last: MouseEvent | undefined;
  let pressed: Element | undefined;
  let stood = new Map<Element, Seen>();

  // A press on a label makes a second click, on its field.
  addEventListener('pointerdown', () => (isPressed = true), { capture: true, passive: true });
  addEventListener(
    'click',
    event => {
      if (!event.detail || !isPressed) return; // by a key or a screen reader
      isPressed = false;
      const target = controlOf(event.target as Element);
      const isSecond = !!last && belongTogether(last, event);
      last = event;
      if (isSecond) {
        render();
        if (controlAt(event) !== target || !isSame(target, stood.get(target), target === pressed)) {
          event.preventDefault();
          event.stopImmediatePropagation();
          return;
        }
      }
      pressed = target;
      stood = lookAround(event);
    },
    { capture: true },
  );
}

function belongTogether(first: MouseEvent, second: MouseEvent): boolean {
  if ((second as PointerEvent).pointerType === 'mouse') return second.detail > 1;
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < DOUBLE_TAP_MS && distance < DOUBLE_TAP_PX;
}

function isSame(target: Element, before: Seen | undefined, wasPressed: boolean): boolean {
  const now = see(target);
  if (now.meaning !== before?.meaning) return false;
  return wasPressed || Math.hypot(now.x - before.x, now.y - before.y) < GRID_PX;
}

/** What a finger can hit here. */
function lookAround({ clientX, clientY, pointerType }: PointerEvent) {
  const reach = pointerType === 'mouse' ? 0 : DOUBLE_TAP_PX;
  const found = new Map<Element, Seen>();
  for (let x = -reach; x <= reach; x += GRID_PX) {
    for (let y = -reach; y <= reach; y += GRID_PX) {
      const control = controlAt({ clientX: clientX + x, clientY: clientY + y });
      if (control && !found.has(control)) found.set(control, see(control));
    }
  }
  return found;
}

const controlOf = (element: Element) => element.closest(CONTROLS) ?? element;

function controlAt({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Element | null {
  const element = document.elementFromPoint(clientX, clientY);
  return element && controlOf(element);
}

function see(control: Element): Seen {
  const { left, top, width, height } = control.getBoundingClientRect();
  const about = control.closest('[data-about]')?.getAttribute('data-about');
  const words = control.matches(CONTROLS) ? control.textContent : '';
  const states = STATES.map(name => control.getAttribute(name));
  const { checked } = control as HTMLInputElement;
  return { meaning: [about, words, checked, ...states].join('|'), x: left + width / 2, y: top + height / 2 };
}
