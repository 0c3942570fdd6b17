import type { IncomingMessage, ServerResponse } from 'node:http';

const MILLISECONDS = 1000;

/**
 * Who keeps asking after a refusal for too many requests. For a second they get the same answer again, before
 * anything else is done for them: a program that never waits would otherwise cost as much as before.
 */
export class RecentRefusals {
  private readonly tokens = new Set<string>();

  constructor(private readonly answer: string) {}

  remember(token: string) {
    if (this.tokens.has(token)) return;
    this.tokens.add(token);
    setTimeout(() => this.tokens.delete(token), MILLISECONDS).unref();
  }

  /** Whether the request was answered. */
  refuse({ headers }: IncomingMessage, response: ServerResponse): boolean {
    if (!this.tokens.size || !this.tokens.has(headers.authorization ?? '')) return false;
    response.writeHead(429, {
      'content-type': 'application/json; charset=utf-8',
      'content-length': Buffer.byteLength(this.answer),
      'retry-after': String(MILLISECONDS / 1000),
      'cache-control': 'no-store',
    });
    response.end(this.answer);
    return true;
  }
}
