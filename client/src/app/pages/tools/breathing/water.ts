/*
 * Counts glasses of water under a storage key for each day, reading on open and writing on every
 * change.
 */
import { signal } from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { storage } from '#app/core/storage';

export const GLASSES = 8;

/** The glasses of water of a day, which begins at midnight UTC. */
export class Water {
  readonly glasses = signal(0);

  open() {
    this.glasses.set(within(Number(storage.read(todaysKey()))));
  }

  addGlass() {
    this.setGlasses(this.glasses() + 1);
  }

  removeGlass() {
    this.setGlasses(this.glasses() - 1);
  }

  setGlasses(count: number) {
    this.glasses.set(within(count));
    storage.write(todaysKey(), String(this.glasses()));
  }
}

/**
 * Unreadable text becomes NaN and then 0, before the clamp: 9 gives 8, and −1 gives 0.
 */
const within = (count: number) => clamp(Math.floor(count) || 0, 0, GLASSES);
const todaysKey = () => `ketavo_water_${new Date().toISOString().slice(0, 10)}`;
