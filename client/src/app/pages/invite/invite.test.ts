/*
 * Drives the whole invite page through its buttons and fields, with HTTP answers given by hand.
 * `open` sets up the page, optionally as if reached by a link with a code, and returns helpers
 * that wait for it to settle after each step. The tests cover a failed load and its retry, cards
 * that finish out of turn, and the redeeming of a code.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap, provideRouter } from '@angular/router';
import { Subject } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type InviteCardOptions, ReferralService } from '#app/features/referral/referral-service';
import { Invite } from './invite';

const mine = {
  code: 'SARA12',
  link: 'https://example.com/i/SARA12',
  invitedCount: 0,
  activatedCount: 0,
  xpEarned: 0,
  remainingInvites: 50,
};
/**
 * Set anew by `open`, so it may be used only after that call.
 */
let http: HttpTestingController;

async function open(code?: string) {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideHttpClient(),
      provideHttpClientTesting(),
      {
        provide: ActivatedRoute,
        useValue: { snapshot: { queryParamMap: convertToParamMap(code ? { code } : {}) } },
      },
    ],
  });
  http = TestBed.inject(HttpTestingController);
  // Every card that was asked for, in order, with the means to finish it.
  const compositions: { options: InviteCardOptions; done: Subject<Blob> }[] = [];
  // Replaces the drawing of the card by a subject for each call, so a test decides which one
  // finishes and when.
  vi.spyOn(TestBed.inject(ReferralService), 'cardBlob').mockImplementation(options => {
    const done = new Subject<Blob>();
    compositions.push({ options, done });
    return done;
  });
  const fixture = TestBed.createComponent(Invite);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  // The text has to match in full once trimmed. A wrong name gives undefined and fails at its
  // first use.
  const button = (name: string) =>
    [...page.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === name)!;
  return {
    page,
    compositions,
    stable: () => fixture.whenStable(),
    button,
    click: async (name: string) => {
      button(name).click();
      await fixture.whenStable();
    },
    // Expects exactly one open request whose address ends with the path, so an unasked or doubled
    // request fails the test here.
    answer: async (path: string, reply: object) => {
      http.expectOne(({ url }) => url.endsWith(path)).flush(reply);
      await fixture.whenStable();
    },
  };
}

beforeEach(() => {
  // A fresh mock for each test, so the number of addresses created can be counted.
  URL.createObjectURL = vi.fn(() => 'blob:card');
  URL.revokeObjectURL = () => undefined;
});

it('shows why nothing came, and tries again', async () => {
  const { page, click, answer } = await open();
  await answer('/referral/me', { success: false });
  expect(page.querySelector('[role=alert]')?.textContent).toContain('دریافت اطلاعات دعوت ممکن نشد.');
  await click('تلاش دوباره');
  await answer('/referral/me', { success: true, data: mine });
  expect(page.querySelector('[role=alert]')).toBeNull();
  expect(page.textContent).toContain('SARA12');
});

it('drops a card that a newer choice has replaced', async () => {
  const { page, stable, button, click, answer, compositions } = await open();
  await answer('/referral/me', { success: true, data: mine });
  const rank = page.querySelectorAll<HTMLInputElement>('[type=checkbox]')[1]!;
  // Ticks the rank and unticks it again, letting the page ask for a card after each.
  for (let clicks = 0; clicks < 2; clicks++) {
    rank.click();
    await stable();
  }
  await click('استوری'); // is chosen already
  // One card at the start, one with the rank and one without it. Choosing the current format sets
  // the signal to an equal value, so no fourth is asked for.
  expect(compositions.map(({ options }) => options.rank)).toEqual([false, true, false]);

  // The middle card finishes although it is outdated. Sharing must stay disabled until the last
  // one is there.
  compositions[1]!.done.next(new Blob());
  await stable();
  expect(button('اشتراک‌گذاری کارت').disabled).toBe(true);
  compositions[2]!.done.next(new Blob());
  await stable();
  expect(button('اشتراک‌گذاری کارت').disabled).toBe(false);
  // The replaced card never even got an address.
  expect(URL.createObjectURL).toHaveBeenCalledTimes(1);
});

describe('redeeming', () => {
  // Channel 1 needs the trimmed code to equal the one in the link exactly. In the second row the
  // last letter differs; in the third the link is in small letters while the field holds capitals,
  // so both go by channel 2.
  it.each([
    ['K7M4PQ', 'K7M4PQ', 1],
    ['K7M4PQ', ' k7m4px ', 2],
    ['k7m4pq', 'K7M4PQ', 2],
  ])('a link with %s and the code "%s" went by channel %i', async (linked, typed, channel) => {
    const { page, stable, click } = await open(linked);
    const field = page.querySelector<HTMLInputElement>('#redeem-code')!;
    expect(field.value).toBe('K7M4PQ');
    field.value = typed;
    // Setting `value` from code fires no event, so the component has to be told.
    field.dispatchEvent(new Event('input'));
    await stable();
    await click('ثبت');
    const { request } = http.expectOne(({ url }) => url.endsWith('/redeem'));
    expect(request.body).toMatchObject({ code: typed.trim(), channel });
  });

  // The fallback sentence appears only when the server sends no message of its own.
  it.each([
    [{ success: true }, 'done', 'کد ثبت شد. بعد از اولین جلسه مطالعه‌ات، پاداش دعوت‌کننده اعمال می‌شود.'],
    [{ success: false }, 'wrong', 'ثبت کد ممکن نشد.'],
    [{ success: false, message: 'ظرفیت این کد پر شده است.' }, 'wrong', 'ظرفیت این کد پر شده است.'],
  ])('%o reads as %s', async (reply, look, sentence) => {
    const { page, click, answer } = await open('K7M4PQ');
    await click('ثبت');
    await answer('/redeem', reply);
    const outcome = page.querySelector('#redeem-outcome')!;
    expect([outcome.className, outcome.textContent]).toEqual([look, sentence]);
  });
});
