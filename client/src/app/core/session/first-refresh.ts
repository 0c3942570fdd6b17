import type { SessionPayload } from '#contract/identity';
import type { ResponseEnvelope } from '../api/envelope';

const page = globalThis as { firstRefresh?: Promise<Response> | undefined };

/**
 * On a first visit the start page asks for the session while the app is still on its way, which would wait for
 * the answer before it shows anything. Gives that answer, once, or null when there is none to rely on.
 */
export async function takeFirstRefresh(): Promise<ResponseEnvelope<SessionPayload> | null> {
  const { firstRefresh } = page;
  delete page.firstRefresh;
  try {
    const reply = await firstRefresh;
    const isAnswer = reply?.status === 200 || reply?.status === 401;
    return isAnswer ? ((await reply.json()) as ResponseEnvelope<SessionPayload>) : null;
  } catch {
    return null;
  }
}
