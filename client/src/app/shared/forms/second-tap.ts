/** Within so many ms and px two presses are one double tap. */
const DOUBLE_TAP_MS = 400;
const DOUBLE_TAP_PX = 30;

/** Whether this click is the second press of a double tap that began with the other one. */
export function isSecondTap(event: MouseEvent, first: MouseEvent | undefined): boolean {
  if (!first?.detail || !event.detail) return false; // by a key
  // The system knows which clicks of a mouse belong together.
  if ((event as PointerEvent).pointerType === 'mouse' && event.detail === 1) return false;
  const isFarAway = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) >= DOUBLE_TAP_PX;
  return event.timeStamp - first.timeStamp < DOUBLE_TAP_MS && !isFarAway;
}
