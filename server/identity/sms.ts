import { existsSync, statSync } from 'node:fs';
import { appendFile, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';

export interface Sms {
  phone: string;
  text: string;
}

export interface SmsSender {
  send(sms: Sms): Promise<void>;
}

export interface SentSms extends Sms {
  sentAt: string;
}

const LARGEST_OUTBOX = 1024 * 1024; // bytes; then it begins anew

/** Where messages go as long as no SMS service is connected: a file that only its owner can read. */
export class SmsOutbox implements SmsSender {
  readonly path: string;

  constructor(dataFolder: string) {
    this.path = join(dataFolder, 'sms-outbox.jsonl');
  }

  async send(sms: Sms) {
    if (existsSync(this.path) && statSync(this.path).size > LARGEST_OUTBOX) await rm(this.path);
    const sent: SentSms = { ...sms, sentAt: new Date().toISOString() };
    await appendFile(this.path, JSON.stringify(sent) + '\n', { mode: 0o600 });
  }

  /** What was sent to a number, the latest last. */
  async read(phone: string): Promise<SentSms[]> {
    const lines = existsSync(this.path) ? (await readFile(this.path, 'utf8')).split('\n') : [];
    const all = lines.filter(Boolean).map(line => JSON.parse(line) as SentSms);
    return all.filter(sms => sms.phone === phone);
  }
}
