import files from '@fastify/static';
import type { ServerResponse } from 'node:http';
import { basename } from 'node:path';
import type { Api } from './api';
import { notFound } from './refusal';
import { dropPageHeaders } from './security-headers';

const NAMED_BY_CONTENT = /-[\w-]{8}\.\w+$/;
/** A worker has a policy of its own, like a page. */
const NEEDS_POLICY = /\.html$|worker/;

/**
 * Serves the built client, if there is one, with its index.html for every address that only the client
 * knows, and refuses all others. After /u/ and /users/ people write names, which may have a dot as files do.
 */
export async function serveClient(api: Api, folder?: string) {
  if (folder) await serveFiles(api, folder);
  api.setNotFoundHandler(({ method, url }, reply) => {
    const isPage =
      method === 'GET' && !/^\/(api|hubs)\/|^(?!\/(u|users)\/).*\.\w+$/.test(url.split('?')[0] ?? '');
    if (!folder || !isPage) throw notFound();
    return reply.sendFile('index.html');
  });
}

/** The build has laid a compressed copy beside each file that gains by it. */
async function serveFiles(api: Api, root: string) {
  await api.register(files, {
    root,
    wildcard: false,
    preCompressed: true,
    cacheControl: false,
    setHeaders: (reply, path) => {
      const file = basename(path).replace(/\.(br|gz)$/, '');
      const lasting = NAMED_BY_CONTENT.test(file);
      if (!NEEDS_POLICY.test(file)) dropPageHeaders(reply as unknown as ServerResponse); // the type hides it
      reply.setHeader('cache-control', lasting ? 'public, max-age=31536000, immutable' : 'no-cache');
      reply.setHeader('vary', 'accept-encoding');
    },
  });
}
