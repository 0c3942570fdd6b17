import { randomNumbers } from '../music/random';

/** Chance that falls the same way each time. */
export class SeededRandom {
  /** From 0 to below 1. */
  readonly next = randomNumbers(1);

  chance(share: number): boolean {
    return this.next() < share;
  }

  /** A whole number, both ends included. */
  between(least: number, most: number): number {
    return least + Math.floor(this.next() * (most - least + 1));
  }

  /** Any of them, or by turns the one at an index. */
  of<Item>(items: readonly Item[], index = Math.floor(this.next() * items.length)): Item {
    return items[index % items.length]!;
  }
}
