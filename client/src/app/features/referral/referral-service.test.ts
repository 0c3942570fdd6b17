import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { InviteCardRenderer } from './invite-card-renderer';
import { type InviteCardOptions, ReferralService } from './referral-service';

const png = new Blob(['card'], { type: 'image/png' });
const qr = new Blob(['qr'], { type: 'image/png' });
const data = { code: 'SARA12', link: 'https://example.com/i/SARA12' };
const render = vi.fn();

function start() {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: InviteCardRenderer, useValue: { render } },
    ],
  });
  const http = TestBed.inject(HttpTestingController);
  // Fails unless exactly one open request matches. Comparing the end of the address leaves the
  // server's base address out of the tests.
  const asked = (path: string) => http.expectOne(({ urlWithParams }) => urlWithParams.endsWith(path));
  return { referrals: TestBed.inject(ReferralService), http, asked };
}

// The mock is shared, so calls and results of earlier tests are wiped. Without void the hook would
// return the mock, and Vitest runs a returned function as clean-up.
beforeEach(() => void render.mockReset().mockResolvedValue(png));

it('tells the server how a code came', () => {
  const { referrals, asked } = start();
  for (const [channel, number] of [
    [undefined, 2],
    ['Link', 1],
  ] as const) {
    // Angular sends nothing until somebody subscribes. With no channel given, the body carries 2.
    referrals.redeem('k7m4pq', channel).subscribe();
    const { request } = asked('/referral/redeem');
    expect(request.body).toEqual({ code: 'k7m4pq', channel: number, deviceFingerprint: null });
  }
});

describe('the invite card', () => {
  const options: InviteCardOptions = { format: 'post', name: true, rank: false, hours: false, qrCode: true };
  const cardData = '/referral/card-data?name=true&rank=false&hours=false';

  it('is drawn from what the server allows, with the QR code', async () => {
    const { referrals, asked } = start();
    const card = firstValueFrom(referrals.cardBlob(options));
    asked('/referral/qr?size=600').flush(qr);
    asked(cardData).flush({ success: true, data });
    expect(await card).toBe(png);
    expect(render).toHaveBeenCalledWith('post', data, qr);
  });

  it('does without a QR code that is not wanted or does not come', async () => {
    const { referrals, asked, http } = start();
    const failing = firstValueFrom(referrals.cardBlob(options));
    // A failed QR request must not fail the card: the renderer gets null in its place.
    asked('/referral/qr?size=600').error(new ProgressEvent('error'));
    asked(cardData).flush({ success: true, data });
    await failing;
    const without = firstValueFrom(referrals.cardBlob({ ...options, qrCode: false }));
    asked(cardData).flush({ success: true, data });
    await without;
    // Fails if a request is still open, which shows that no QR code was asked for when it was not
    // wanted.
    http.verify();
    expect(render.mock.calls).toEqual([
      ['post', data, null],
      ['post', data, null],
    ]);
  });

  it('fails without its data', async () => {
    const { referrals, asked } = start();
    const card = firstValueFrom(referrals.cardBlob({ ...options, qrCode: false }));
    // The request itself succeeds, but its body reports a failure. That has to reject the card
    // before the renderer is called.
    asked(cardData).flush({ success: false, data: null });
    await expect(card).rejects.toThrow();
    expect(render).not.toHaveBeenCalled();
  });
});
