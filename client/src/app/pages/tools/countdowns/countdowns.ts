/*
 * Keeps a short list of named days on the device and counts down to each. Saving and deleting both
 * read the stored list, change it and write it back, while a timer moves the current time forward,
 * from which all the differences are computed. The form holds a Jalali date, and it is stored as a
 * Gregorian day.
 */
import { computed, signal } from '@angular/core';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '#contract/rules/tehran-day';
import { storage } from '#app/core/storage';
import { isoDayKey } from '#app/shared/persian/dates';
import { currentJalaliYear, jalaliMonthLength, jalaliToDate, toJalali } from '#app/shared/persian/jalali';
import { EverySecond } from '../frame/every-second';

interface CountdownEvent {
  name: string;
  /** The Gregorian day as yyyy-mm-dd. No two events share one. */
  isoDate: string;
}

const KEY = 'ketavo_countdowns';
const MAX_COUNTDOWNS = 6;
const FIRST_YEAR = 1403;
const LAST_YEAR = 1413;

/** Until the day begins in UTC, which is half past three in Tehran. */
export function calcDiff(isoDate: string, now: number) {
  // A date without a time is parsed as UTC. Days gone by are held at 0, which is also what marks
  // them as past.
  const left = Math.max(0, Date.parse(isoDate) - now);
  return {
    days: Math.floor(left / DAY_MS),
    hours: Math.floor((left % DAY_MS) / HOUR_MS),
    mins: Math.floor((left % HOUR_MS) / MINUTE_MS),
    secs: Math.floor((left % MINUTE_MS) / 1000),
    past: left === 0,
  };
}

/** Named days and the time until them, kept on this device. */
export class Countdowns {
  private readonly ticks = new EverySecond(() => this.now.set(Date.now()));
  private readonly now = signal(Date.now());
  private readonly saved = signal<readonly CountdownEvent[]>([]);
  /** Whether the device keeps what is saved. */
  private isKept = true;
  /**
   * Depends on the current time, so every tick computes the differences anew.
   */
  readonly events = computed(() =>
    this.saved().map(event => ({ ...event, diff: calcDiff(event.isoDate, this.now()) })),
  );

  readonly name = signal('');
  readonly year = signal(1404);
  readonly month = signal(1);
  readonly day = signal(1);
  /**
   * Grows beyond the fixed last year once the current year has passed it.
   */
  readonly years = range(FIRST_YEAR, Math.max(LAST_YEAR, currentJalaliYear()));
  readonly days = computed(() => range(1, jalaliMonthLength(this.year(), this.month())));

  open() {
    this.saved.set(this.read());
    const { jy, jm, jd } = toJalali(new Date());
    this.year.set(jy);
    this.month.set(jm);
    this.day.set(jd);
    this.now.set(Date.now());
    this.ticks.start();
  }

  close() {
    this.ticks.stop();
  }

  chooseMonth(year: number, month: number) {
    this.year.set(year);
    this.month.set(month);
    // The days already follow the new year and month here, so both must be set first. Day 31
    // becomes 30 in a month of 30 days.
    this.day.update(day => Math.min(day, this.days().length));
  }

  saveCountdown() {
    const name = this.name().trim();
    if (!name) return;
    const isoDate = isoDayKey(jalaliToDate(this.year(), this.month(), this.day()));
    // The new event comes first and replaces the one on the same day. With six others already
    // there, the last drops out.
    this.write([{ name, isoDate }, ...this.without(isoDate)].slice(0, MAX_COUNTDOWNS));
    this.name.set('');
  }

  deleteCountdown(isoDate: string) {
    this.write(this.without(isoDate));
  }

  private without(isoDate: string) {
    return this.read().filter(event => event.isoDate !== isoDate);
  }

  /** Read anew before each change, as another tab may have saved something. */
  private read(): readonly CountdownEvent[] {
    // After a failed write the stored list is out of date, so the one in memory counts until a
    // write succeeds.
    const stored = this.isKept ? storage.readJson(KEY) : undefined;
    return Array.isArray(stored) ? stored.filter(isEvent) : this.saved();
  }

  private write(events: CountdownEvent[]) {
    this.saved.set(events);
    this.isKept = storage.write(KEY, JSON.stringify(events));
  }
}

/**
 * Stored data may have any shape. Null is replaced by an empty object, as destructuring it would
 * throw, and entries without a readable date are left out.
 */
function isEvent(value: unknown): value is CountdownEvent {
  const { name, isoDate } = (value ?? {}) as Partial<CountdownEvent>;
  return typeof name === 'string' && typeof isoDate === 'string' && !Number.isNaN(Date.parse(isoDate));
}

/**
 * Both ends are included: 1 and 3 give 1, 2, 3.
 */
const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, i) => first + i);
