/*
 * Posts each message as JSON in a single try and turns a failure on the way, be it a network
 * error, a timeout or a bad status, into one 502 refusal after logging its cause.
 */
import { logError } from '../core/log';
import { Refusal } from '../core/refusal';
import type { Sms, SmsSender } from './sms';

const TIMEOUT_MS = 10_000;

/** Hands messages to the operator's SMS service: `{ "phone": "0912…", "text": "…" }`, with the key as bearer token. */
export class SmsGateway implements SmsSender {
  constructor(
    private readonly url: string,
    private readonly key: string | undefined,
  ) {}

  async send(sms: Sms) {
    try {
      const { ok, status } = await fetch(this.url, {
        method: 'POST',
        headers: {
          'content-type': 'application/json',
          ...(this.key && { authorization: `Bearer ${this.key}` }),
        },
        body: JSON.stringify(sms),
        signal: AbortSignal.timeout(TIMEOUT_MS),
      });
      // A reply such as 500 does not make fetch reject, so it is thrown here to reach the catch.
      if (!ok) throw new Error(`It answered ${status}.`);
    } catch (error) {
      logError('The SMS service failed.', error);
      throw new Refusal(502, 'Identity.CodeNotSent', 'پیامک فرستاده نشد. کمی بعد دوباره امتحان کنید.');
    }
  }
}
