/*
 * Drives the rating prompt through the DOM as a keyboard user would, with a fake service whose
 * signals and spies show what the component asks of it. It is one continuous story: the stars
 * chosen in one step are the starting point of the next, so the order of the steps matters.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { afterEach, expect, it, vi } from 'vitest';
import { StoreRatingPromptService } from '#app/features/rating/store-rating-prompt-service';
import { RatingPrompt } from './rating-prompt';

afterEach(() => vi.unstubAllGlobals());

it('takes the stars by keyboard, from right to left, and offers to complain about few of them', async () => {
  Element.prototype.checkVisibility ??= () => true; // what the environment of the tests lacks
  const prompt = {
    store: signal('cafebazaar'),
    usage: signal(''),
    error: signal(''),
    sending: signal(false),
    submit: vi.fn(),
    feedbackFirst: vi.fn(),
    later: vi.fn(),
  };
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: StoreRatingPromptService, useValue: prompt }],
  });
  const page = TestBed.createComponent(RatingPrompt);
  await page.whenStable();
  // The focused element is looked up anew for each key, because a key press moves the focus to
  // another star.
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      document.activeElement!.dispatchEvent(
        new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
      );
    }
    await page.whenStable();
  };
  const button = (name: string) =>
    Array.from(document.querySelectorAll<HTMLButtonElement>('[role=dialog] button')).find(
      ({ textContent }) => textContent.trim() === name,
    );

  // No star is chosen yet, but the first one has the focus.
  expect([document.activeElement?.getAttribute('aria-label'), button('ثبت در بازار')!.disabled]).toEqual([
    'خیلی بد',
    true,
  ]);
  // No rating counts as one star, so two steps lead to 2 and then 3.
  await press('ArrowLeft', 'ArrowLeft');
  expect(document.activeElement?.getAttribute('aria-label')).toBe('معمولی');
  button('اول به ما بگو چه چیزی بد بود')!.click();
  expect(prompt.feedbackFirst).toHaveBeenCalledWith(3);

  // From 3 to 4 to 5, where the offer to complain is gone.
  await press('ArrowDown', 'ArrowLeft', 'ArrowLeft');
  expect(button('اول به ما بگو چه چیزی بد بود')).toBeUndefined();
  button('ثبت در بازار')!.click();
  expect(prompt.submit).toHaveBeenCalledWith(5, '');

  // Escape must do nothing while the rating is being sent.
  prompt.sending.set(true);
  await press('Escape');
  prompt.sending.set(false);
  expect(prompt.later).not.toHaveBeenCalled();
  // The second Escape arrives while the card is already leaving and must not call `later` again.
  await press('Escape', 'Escape');
  await vi.waitFor(() => expect(prompt.later).toHaveBeenCalledOnce());
});
