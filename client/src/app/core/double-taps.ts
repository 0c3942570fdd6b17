/** Taps within so many ms and px of each other belong together. A mouse's clicks are counted by the system. */
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_PX = 30;
const GRID_PX = 15;

/** What a control would do, as far as one can see, and where it stands. */
type Seen = readonly [meaning: string, place: DOMRect];

/**
 * The second press of a double tap counts only on what stood there when the first was made, and meant the same. What
 * moved up, opened or changed since then was not meant. `data-about` tells apart what controls with the same words
 * are about, as the question that an answer belongs to. `render` draws at once what the first press has changed, as on
 * a slow phone the second one may come before.
 */
export function watchDoubleTaps(render: () => void) {
  let isPressed = false;
  let last: PointerEvent | undefined;
  let pressed: Element | undefined;
  let stood = new Map<Element | undefined, Seen>();

  // A press on a label makes a second click, on its field.
  addEventListener('pointerdown', () => (isPressed = true), true);
  addEventListener(
    'click',
    event => {
      if (!event.detail || !isPressed) return; // by a key or a screen reader
      isPressed = false;
      const target = controlOf(event.target as Element);
      const isSecond = last && belongTogether(last, event);
      last = event;
      if (isSecond) {
        render();
        const [meaning, place] = stood.get(target) ?? [];
        const [meaningNow, placeNow] = see(target);
        const isSame = meaning === meaningNow && controlAt(event.clientX, event.clientY) === target;
        if (!isSame || (target !== pressed && distance(place!, placeNow) > GRID_PX)) {
          event.preventDefault();
          event.stopImmediatePropagation();
          return;
        }
      }
      pressed = target;
      stood = lookAround(event);
    },
    true,
  );
}

function belongTogether(first: PointerEvent, second: PointerEvent): boolean {
  if (second.pointerType === 'mouse') return second.detail > 1;
  return second.timeStamp - first.timeStamp < DOUBLE_TAP_MS && distance(first, second) < DOUBLE_TAP_PX;
}

const distance = (from: DOMPointInit, to: DOMPointInit) => Math.hypot(to.x! - from.x!, to.y! - from.y!);

/** What a finger can hit here. */
function lookAround({ clientX, clientY, pointerType }: PointerEvent) {
  const reach = pointerType === 'mouse' ? 0 : DOUBLE_TAP_PX;
  const found = new Map<Element | undefined, Seen>();
  for (let x = -reach; x <= reach; x += GRID_PX) {
    for (let y = -reach; y <= reach; y += GRID_PX) {
      const control = controlAt(clientX + x, clientY + y);
      if (control && !found.has(control)) found.set(control, see(control));
    }
  }
  return found;
}

const controlOf = (element: Element | null) =>
  element?.closest('a,button,label,summary,[role=option]') ?? element ?? undefined;
const controlAt = (x: number, y: number) => controlOf(document.elementFromPoint(x, y));

function see(control: Element | undefined): Seen {
  const { ariaLabel, ariaChecked, ariaExpanded, ariaPressed, textContent, parentElement } = control!;
  const { checked } = ((control as HTMLLabelElement).control ?? control) as HTMLInputElement;
  const { open } = (parentElement ?? {}) as HTMLDetailsElement;
  const about = control!.closest('[data-about]')?.getAttribute('data-about');
  const meaning = [about, ariaLabel, ariaChecked, ariaExpanded, ariaPressed, checked, open, textContent];
  return [meaning.join(), control!.getBoundingClientRect()];
}
