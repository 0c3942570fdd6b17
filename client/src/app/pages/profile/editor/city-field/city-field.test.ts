/*
 * Checks that city suggestions appear only while the user still wants them. The directory is
 * replaced by one that gives a Subject for each search, so the test decides when the cities
 * arrive, and fake timers let it step over the debounce.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CitySuggestion } from '#contract/geo';
import { CityDirectory } from './city-directory';
import { CityField } from './city-field';

const shiraz = { id: '1', name: 'شیراز', provinceId: '2', provinceName: 'فارس' };

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('opens no list for somebody who has left the field, whenever the cities come', () => {
  const asked: Subject<CitySuggestion[]>[] = [];
  const searchCities = () => {
    asked.push(new Subject());
    return asked.at(-1);
  };
  TestBed.configureTestingModule({ providers: [{ provide: CityDirectory, useValue: { searchCities } }] });
  const fixture = TestBed.createComponent(CityField);
  fixture.componentRef.setInput('city', '');
  fixture.componentRef.setInput('cityId', null);
  fixture.detectChanges();
  const page = fixture.nativeElement as HTMLElement;
  const field = page.querySelector('input')!;
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
  };
  // Passes the 300 ms debounce first, because the search is only asked after it, then answers the
  // newest search and counts the options on the page.
  const answer = () => {
    vi.advanceTimersByTime(300);
    asked.at(-1)!.next([shiraz]);
    fixture.detectChanges();
    return page.querySelectorAll('[role=option]').length;
  };

  // The three typed texts all differ, since the field drops a text equal to the last one and would
  // start no new search.
  type('شی');
  expect(answer()).toBe(1);
  page.querySelector<HTMLElement>('[role=option]')!.click();
  // The same search answers a second time after the choice; it is still subscribed, so only the
  // field's own flag keeps the list shut.
  asked.at(-1)!.next([shiraz]);
  fixture.detectChanges();
  expect(page.querySelectorAll('[role=option]').length).toBe(0);
  type('شیر');
  field.dispatchEvent(new Event('blur'));
  expect(answer()).toBe(0);
  type('شیرا');
  expect(answer()).toBe(1);
});
