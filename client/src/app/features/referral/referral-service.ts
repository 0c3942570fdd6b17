/*
 * Asks the server about invites and composes the invite card in the browser. JSON requests go
 * through the typed endpoint function, while the QR picture comes through the plain HTTP client as
 * a blob. cardBlob joins the card data with the optional QR picture and hands both to a renderer
 * that is imported at that point. qrUrl and cardUrl just build addresses and send nothing.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable, Injector } from '@angular/core';
import { catchError, defer, forkJoin, type Observable, of, switchMap } from 'rxjs';
import type { InviteCardData, ReferralEndpoints, ReferralInvitee, ReferralSummary } from '#contract/referral';
import { ReferralChannel } from '#contract/rules/referral-channel';
import { serverApi } from '#app/core/api/server-api';
import { environment } from '#app/core/environment';
import type { InviteCardFormat } from './invite-card-layout';

/** What the student wants on the invite card. */
export interface InviteCardOptions {
  format: InviteCardFormat;
  name: boolean;
  rank: boolean;
  hours: boolean;
  qrCode: boolean;
}

const CARD_QR_SIZE = 600;

/** Everything the app asks of the server about invites. It keeps nothing. */
@Injectable({ providedIn: 'root' })
export class ReferralService {
  private readonly ask = serverApi<ReferralEndpoints>();
  private readonly http = inject(HttpClient);
  private readonly injector = inject(Injector);
  private readonly url = `${environment.apiUrl}/referral`;

  getMine(): Observable<ReferralSummary> {
    return this.ask('GET /referral/me');
  }

  getInvitees(limit = 50): Observable<ReferralInvitee[]> {
    return this.ask('GET /referral/invitees', { query: { limit } });
  }

  redeem(
    code: string,
    channel: keyof typeof ReferralChannel = 'Manual',
    deviceFingerprint: string | null = null,
  ): Observable<void> {
    // The channel is given by its name and sent as the value that ReferralChannel holds for it.
    const body = { code, channel: ReferralChannel[channel], deviceFingerprint };
    return this.ask('POST /referral/redeem', { body });
  }

  qrUrl(size = 512): string {
    return `${this.url}/qr?size=${size}`;
  }

  qrBlob(size = 512): Observable<Blob> {
    return this.http.get(`${this.url}/qr`, { params: { size }, responseType: 'blob' });
  }

  cardData({ name, rank, hours }: InviteCardOptions): Observable<InviteCardData> {
    return this.ask('GET /referral/card-data', { query: { name, rank, hours } });
  }

  /** The card as a PNG picture, composed anew each time. Without the QR code if only that fails. */
  cardBlob(options: InviteCardOptions): Observable<Blob> {
    return defer(() => {
      // A failed QR request becomes null, because forkJoin would otherwise fail as a whole. An
      // unwanted code also has to give one value, or forkJoin would complete without a result.
      const qr = options.qrCode ? this.qrBlob(CARD_QR_SIZE).pipe(catchError(() => of(null))) : of(null);
      return forkJoin([this.cardData(options), qr]);
    }).pipe(switchMap(([data, qr]) => this.draw(options.format, data, qr)));
  }

  cardUrl({ format, name, rank, hours, qrCode }: InviteCardOptions): string {
    return `${this.url}/card?format=${format}&name=${name}&rank=${rank}&hours=${hours}&qrCode=${qrCode}`;
  }

  private async draw(format: InviteCardFormat, data: InviteCardData | null, qr: Blob | null): Promise<Blob> {
    // Unlike the QR code, the data is required, so its absence fails the whole card.
    if (!data) throw new Error('no-card-data');
    // Loaded on first use, which keeps the drawing code out of the initial bundle. The renderer
    // comes from the injector, as inject() has no context after an await.
    const { InviteCardRenderer } = await import('./invite-card-renderer');
    return this.injector.get(InviteCardRenderer).render(format, data, qr);
  }
}
