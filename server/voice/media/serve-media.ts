import type { Api } from '../../core/api';
import { onUpgrade } from '../../core/upgrades';
import { type Media, relay } from './media';

/** Browsers reach the embedded media server at the app's own address. */
export function serveMedia(api: Api, media: Media) {
  onUpgrade(api.server, (request, socket, head) => {
    if (request.url?.startsWith('/rtc/')) void relay(media, request, socket, head);
  });
  // A refused browser asks here why. Without a 401 it keeps trying.
  api.get('/rtc/v1/validate', async (request, reply) => {
    const port = await media.port?.();
    const query = request.url.split('?')[1] ?? '';
    const answer =
      port && (await fetch(`http://127.0.0.1:${port}/rtc/v1/validate?${query}`).catch(() => undefined));
    return reply.code(answer ? answer.status : 503).send();
  });
  api.addHook('onClose', () => media.close());
}
