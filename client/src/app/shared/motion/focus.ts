const REACHABLE = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable="true"]';

/** Remembers what has the focus now. Returns what gives it back, unless something else has taken it since. */
export function rememberFocus(): () => void {
  const before = document.activeElement as HTMLElement | null;
  return () => {
    const now = document.activeElement;
    if (before?.isConnected && (!now || now === document.body)) before.focus({ preventScroll: true });
  };
}

/** For a panel's keydown: lets the Tab key go round within the panel. */
export function keepTabInside(panel: HTMLElement, event: KeyboardEvent) {
  if (event.key !== 'Tab' || event.defaultPrevented) return;
  const stops = Array.from(panel.querySelectorAll<HTMLElement>(REACHABLE)).filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  );
  const [first, last] = [stops[0], stops.at(-1)];
  const active = document.activeElement;
  if (event.shiftKey ? active === first || active === panel : active === last) {
    event.preventDefault();
    (event.shiftKey ? last : first)?.focus();
  }
}
