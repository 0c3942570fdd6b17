import type { IncomingMessage, ServerResponse } from 'node:http';

/** Longer than the first refusal takes. */
const MILLISECONDS = 2000;
/** Of one token. Whoever has more requests open is cut off. */
const MAX_WAITING = 100;

/**
 * Who keeps asking after a refusal for too many requests. They get the same answer again, before anything else is done
 * for them and only after a while: a program that never waits would otherwise cost as much as before.
 */
export class RecentRefusals {
  private readonly waiting = new Map<string, ServerResponse[]>();

  constructor(private readonly answer: string) {}

  remember(token: string) {
    if (this.waiting.has(token)) return;
    const responses: ServerResponse[] = [];
    this.waiting.set(token, responses);
    setTimeout(() => {
      this.waiting.delete(token);
      for (const response of responses) this.send(response);
    }, MILLISECONDS).unref();
  }

  /** Whether the request is refused. */
  take({ headers, socket }: IncomingMessage, response: ServerResponse): boolean {
    const responses = this.waiting.size ? this.waiting.get(headers.authorization ?? '') : undefined;
    if (!responses) return false;
    if (responses.length < MAX_WAITING) responses.push(response);
    else socket.destroy();
    return true;
  }

  private send(response: ServerResponse) {
    response.writeHead(429, {
      'content-type': 'application/json; charset=utf-8',
      'content-length': Buffer.byteLength(this.answer),
      'retry-after': '1',
      'cache-control': 'no-store',
    });
    response.end(this.answer);
  }
}
