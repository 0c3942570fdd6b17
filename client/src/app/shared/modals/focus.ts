const REACHABLE = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable="true"]';

/** What the tab key reaches in it, itself included. */
export function reachableIn(place: HTMLElement): HTMLElement[] {
  return [place, ...place.querySelectorAll<HTMLElement>(REACHABLE)].filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  );
}

/** For a pressed Tab key: lets it go round within the panel, and brings it back there. */
export function keepTabInside(panel: HTMLElement, event: KeyboardEvent) {
  if (!panel.checkVisibility()) return;
  const stops = reachableIn(panel);
  const [first, last] = [stops[0], stops.at(-1)];
  const active = document.activeElement;
  const isOutside = !panel.contains(active);
  if (isOutside || (event.shiftKey ? active === first || active === panel : active === last)) {
    event.preventDefault();
    (event.shiftKey ? last : first)?.focus();
  }
}
