import { DestroyRef, effect, inject, type WritableSignal } from '@angular/core';
import { tabStorage } from '#app/core/storage';

/**
 * Gives these their values again after a reload of this tab: phones reload a page when the student comes back from the
 * messages. They are forgotten with whoever owns them. No secrets, as anybody could read them on the device. To be
 * called where you may inject.
 */
export function keepForReload(name: string, fields: Record<string, WritableSignal<unknown>>) {
  const key = `ketavo_auth_${name}`;
  const kept = tabStorage.readJson(key) ?? {};
  for (const [field, value] of Object.entries(kept)) fields[field]?.set(value);
  effect(() => {
    const values = Object.entries(fields).map(([field, value]) => [field, value()]);
    tabStorage.write(key, JSON.stringify(Object.fromEntries(values)));
  });
  inject(DestroyRef).onDestroy(() => tabStorage.remove(key));
}
