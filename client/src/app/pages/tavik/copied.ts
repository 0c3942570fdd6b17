import { DestroyRef, inject, signal } from '@angular/core';
import { copyText } from '#app/core/copy-text';

const SHOWN_MS = 1800;

/** Copies a text, and is true for a moment when that has worked. Make it where you may inject. */
export function copied() {
  const isCopied = signal(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  const copy = async (text: string | Promise<string>) => {
    if (!(await copyText(await text))) return;
    isCopied.set(true);
    clearTimeout(timer);
    timer = setTimeout(() => isCopied.set(false), SHOWN_MS);
  };
  return Object.assign(isCopied.asReadonly(), { copy });
}
