/*
 * Folds both texts and tries nameIn in both directions; a text under two characters must equal the
 * other and not be empty.
 */
import { fold, nameIn } from './spoken-text';

/** Whether one names the other. */
export function isAbout(topic: string, name: string | null | undefined): boolean {
  const [one, other] = [fold(topic), fold(name ?? '')];
  if (one.length < 2 || other.length < 2) return one !== '' && one === other;
  return Boolean(nameIn(other)(one) ?? nameIn(one)(other));
}
