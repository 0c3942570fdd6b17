/** Taps within so many ms and px of each other belong together. A mouse's clicks are counted by the system. */
const DOUBLE_TAP_MS = 300;
const DOUBLE_TAP_PX = 30;

/**
 * The second press of a double tap counts only while what the first one has pressed is still there and means the same:
 * otherwise something may have moved up or opened that nobody meant. `data-about` tells apart what controls with the
 * same words are about, as the question that an answer belongs to. `render` draws at once what the first press has
 * changed, as on a slow phone the second one may come before.
 */
export function watchDoubleTaps(render: () => void) {
  let isPressed = false;
  let first: { place: PointerEvent; control: Element; meaning: string } | undefined;

  // A press on a label makes a second click, on its field.
  addEventListener('pointerdown', () => (isPressed = true), true);
  addEventListener(
    'click',
    event => {
      if (!event.detail || !isPressed) return; // by a key or a screen reader
      isPressed = false;
      const control = controlOf(event.target as Element);
      if (first && belongTogether(first.place, event)) {
        render();
        const { clientX, clientY } = first.place;
        const isThere = [control, controlOf(document.elementFromPoint(clientX, clientY))].includes(
          first.control,
        );
        if (!isThere || meaningOf(first.control) !== first.meaning) {
          event.preventDefault();
          event.stopImmediatePropagation();
          first = undefined; // whoever presses once more means it
          return;
        }
      }
      first = { place: event, control, meaning: meaningOf(control) };
    },
    true,
  );
}

function belongTogether(first: PointerEvent, second: PointerEvent): boolean {
  if (second.pointerType === 'mouse') return second.detail > 1;
  const distance = Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
  return second.timeStamp - first.timeStamp < DOUBLE_TAP_MS && distance < DOUBLE_TAP_PX;
}

const controlOf = (element: Element | null) =>
  element?.closest('a,button,label,summary,[role=option]') ?? element ?? document.body;

/** What it would do, as far as one can see. */
function meaningOf(control: Element): string {
  const { ariaLabel, ariaChecked, ariaExpanded, ariaPressed, textContent, parentElement } = control;
  const { checked } = ((control as HTMLLabelElement).control ?? control) as HTMLInputElement;
  const { open } = (parentElement ?? {}) as HTMLDetailsElement;
  const about = control.closest('[data-about]')?.getAttribute('data-about');
  return [about, ariaLabel, ariaChecked, ariaExpanded, ariaPressed, checked, open, textContent].join();
}
