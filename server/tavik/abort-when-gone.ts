import type { FastifyReply } from 'fastify';

/** Aborts when the client no longer waits for the reply. */
export function abortWhenGone({ raw }: FastifyReply): AbortSignal {
  const gone = new AbortController();
  raw.once('close', () => raw.writableFinished || gone.abort());
  return gone.signal;
}
