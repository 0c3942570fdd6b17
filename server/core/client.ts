import files from '@fastify/static';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { basename, join } from 'node:path';
import type { Api } from './api';
import { notFound } from './refusal';
import { dropPageHeaders } from './security-headers';
import { type LinkPreview, StartPage } from './start-page';

const NAMED_BY_CONTENT = /-[\w-]{8}\.\w+$/;
/** A worker has a policy of its own, like a page. */
const NEEDS_POLICY = /\.html$|worker/;

interface Client {
  folder: string;
  /** The folder of another build that has this file. */
  findOther: (path: string) => string | undefined;
  webUrl: string;
  previewOf: (path: string) => LinkPreview;
}

/**
 * Serves the built client, if there is one, with its start page for every address that only the client knows, and
 * refuses all others. After /u/ and /users/ people write names, which may have a dot as files do.
 */
export async function serveClient(api: Api, client?: Client) {
  const sendPage = client && startPageSender(client);
  if (client) await serveFiles(api, client.folder);
  api.setNotFoundHandler((request, reply) => {
    const path = request.url.split('?')[0] ?? '';
    const isRead = request.method === 'GET' || request.method === 'HEAD';
    if (!sendPage || !isRead || /^\/(api|hubs)\//.test(path)) throw notFound();
    if (!/^(?!\/(u|users)\/).*\.\w+$/.test(path)) return sendPage(path, request, reply);
    const other = client.findOther(path);
    if (!other) throw notFound();
    return reply.sendFile(path, other);
  });
}

function startPageSender({ folder, webUrl, previewOf }: Client) {
  const page = new StartPage(join(folder, 'index.html'), webUrl);
  return async (path: string, request: FastifyRequest, reply: FastifyReply) => {
    const { tag, bodies } = await page.deliver(previewOf(path));
    void reply.headers({ 'cache-control': 'no-cache', etag: tag, vary: 'accept-encoding' });
    if (request.headers['if-none-match'] === tag) return reply.code(304).send();
    const accepted = String(request.headers['accept-encoding']);
    const encoding = (['br', 'gzip'] as const).find(each => accepted.includes(each));
    if (encoding) void reply.header('content-encoding', encoding);
    return reply.type('text/html; charset=utf-8').send(bodies[encoding ?? 'identity']);
  };
}

/** The build has laid a compressed copy beside each file that gains by it. */
async function serveFiles(api: Api, root: string) {
  await api.register(files, {
    root,
    wildcard: false,
    index: false, // the start page differs by its address
    preCompressed: true,
    cacheControl: false,
    setHeaders: (reply, path) => {
      const file = basename(path).replace(/\.(br|gz)$/, '');
      const lasting = NAMED_BY_CONTENT.test(file);
      if (!NEEDS_POLICY.test(file)) dropPageHeaders(reply.raw);
      void reply.header('cache-control', lasting ? 'public, max-age=31536000, immutable' : 'no-cache');
    },
  });
}
