/*
 * Renders the end of a list over signals set by hand, with a fake IntersectionObserver in place of
 * the browser's.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { ListEnd } from './list-end';

afterEach(() => vi.unstubAllGlobals());

it('brings the next page when it comes near, and leaves one that failed to the student', async () => {
  // Does nothing until an observer is built; from then on it reports the host as in view, at the
  // moment the test chooses.
  let comeNear = () => {};
  class Observer {
    constructor(callback: (entries: { isIntersecting: boolean }[]) => void) {
      comeNear = () => callback([{ isIntersecting: true }]);
    }
    observe() {}
    unobserve() {}
    disconnect() {}
  }
  vi.stubGlobal('IntersectionObserver', Observer);
  const moreError = signal('');
  const loadMore = vi.fn();
  const list = { items: signal([]), hasMore: signal(true), loadingMore: signal(false), moreError, loadMore };
  const fixture = TestBed.createComponent(ListEnd);
  fixture.componentRef.setInput('list', list);
  await fixture.whenStable();
  comeNear();
  expect(loadMore).toHaveBeenCalledTimes(1);

  // With an error set, coming near again adds no call, so the count stays at 1 until the button
  // makes it 2.
  moreError.set('ادامه نیامد.');
  await fixture.whenStable();
  comeNear();
  expect(loadMore).toHaveBeenCalledTimes(1);
  (fixture.nativeElement as HTMLElement).querySelector('button')!.click();
  expect(loadMore).toHaveBeenCalledTimes(2);
});
