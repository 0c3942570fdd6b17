/*
 * Checks when `ShareCardPreviews` draws, in what order, and what it does with a picture that comes
 * too late. A fake renderer leaves each drawing pending until the test finishes it by shape, and
 * fake timers stand for the sheet's entrance. `open` builds everything in an injector of its own,
 * so a test can close the sheet by destroying it.
 */
import { createEnvironmentInjector, EnvironmentInjector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ShareCardData, ShareCardVariant } from '#app/features/share-card/share-card-layout';
import { ShareCardRenderer } from '#app/features/share-card/share-card-renderer';
import { ShareCardPreviews } from './share-card-previews';

const card = { todayMinutes: 5 } as ShareCardData;
const picture = (variant: ShareCardVariant) => ({ variant, url: `blob:${variant}` });

function open(offMainThread: boolean) {
  // Filled when `render` is called, so a shape can be finished only after its drawing has begun.
  const finish: Partial<Record<ShareCardVariant, () => void>> = {};
  const renderer = {
    offMainThread,
    peek: vi.fn<(variant: ShareCardVariant) => unknown>(() => null),
    prepare: vi.fn(async () => ({})),
    render: vi.fn(
      (variant: ShareCardVariant) =>
        new Promise(resolve => (finish[variant] = () => resolve(picture(variant)))),
    ),
    revoke: vi.fn(),
  };
  TestBed.configureTestingModule({ providers: [{ provide: ShareCardRenderer, useValue: renderer }] });
  // The previews register their cleanup with this injector, so destroying it leaves the rest of
  // the test module alone.
  const opening = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const variant = signal<ShareCardVariant>('story');
  const previews = opening.runInContext(() => new ShareCardPreviews(signal(card), variant));
  // The first tick runs waiting effects, the timers move, and the second tick runs the effects
  // those timers set off. The last step lets promises started by them settle.
  const settle = async (ms = 0) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(ms);
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(0);
  };
  const drawn = () => renderer.render.mock.calls.map(([shape]) => shape);
  return { renderer, finish, opening, variant, previews, settle, drawn };
}

// Must be in place before `open`, since the entrance timer starts in the constructor.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('hands back what is done after the sheet was closed', async () => {
  const { renderer, finish, opening, previews, settle } = open(true);
  await settle();
  opening.destroy();
  // Closing calls `revoke` as well, with what was shown so far. Clearing it leaves the late
  // picture as the one call to check.
  renderer.revoke.mockClear();
  finish.story!();
  await settle();
  expect(renderer.revoke).toHaveBeenCalledWith([picture('story')]);
  expect(previews.current()).toBeUndefined();
});

it('draws on the page only once the sheet has come in, and the other shape when it is chosen', async () => {
  const { finish, variant, previews, settle, drawn } = open(false);
  // 300 ms are short of the entrance of 340; the next 100 bring it to 400.
  await settle(300);
  expect(drawn()).toEqual([]);
  await settle(100);
  expect(drawn()).toEqual(['story']);
  // The story is still pending, yet the newly chosen square is drawn without waiting for it.
  variant.set('square');
  await settle();
  expect(drawn()).toEqual(['story', 'square']);
  finish.square!();
  await settle();
  expect(previews.shown()).toEqual({ square: picture('square') });
});

it('shows at once what was made before', async () => {
  const { renderer, previews, settle, drawn } = open(true);
  // With both shapes in the cache nothing is rendered, and they appear although the entrance
  // hasn't ended.
  renderer.peek.mockImplementation(picture);
  await settle();
  expect(previews.shown()).toEqual({ story: picture('story'), square: picture('square') });
  expect(drawn()).toEqual([]);
});
