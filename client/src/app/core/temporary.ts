import { signal } from '@angular/core';

/** A signal that goes back to its first value after a while: `copied = temporary(false, 1800); copied.show(true)`. */
export function temporary<T>(first: T, ms: number) {
  const value = signal(first);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clear = () => {
    clearTimeout(timer);
    value.set(first);
  };
  const show = (shown: T) => {
    clearTimeout(timer);
    value.set(shown);
    timer = setTimeout(clear, ms);
  };
  return Object.assign(value.asReadonly(), { show, clear });
}
