/*
 * Types into the real input of a TestCount and checks both the number in its model and the text
 * left in the box.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { TestCount } from './test-count';

// Either kind of digit gives the same number and is shown in Persian; text without digits gives
// null and empties the box.
test.each([
  ['12', 12, '۱۲'],
  ['۱۲', 12, '۱۲'],
  ['12.5', 12.5, '۱۲.۵'],
  ['الف', null, ''],
])('reads “%s” as %s', (typed, count, shown) => {
  const fixture = TestBed.createComponent(TestCount);
  fixture.componentRef.setInput('label', 'کل تست‌ها');
  fixture.componentRef.setInput('count', null);
  fixture.detectChanges();
  const box = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  box.value = typed;
  box.dispatchEvent(new Event('input'));
  expect([fixture.componentInstance.count(), box.value]).toEqual([count, shown]);
});
