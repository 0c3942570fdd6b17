import type { FastifyReply, FastifyRequest } from 'fastify';
import { join } from 'node:path';
import type { Api } from './api';
import { type ClientFile, readClientFile, readClientFiles } from './client-files';
import { notFound } from './refusal';
import { dropPageHeaders } from './security-headers';
import { type LinkPreview, StartPage } from './start-page';

const NAMED_BY_CONTENT = /-[\w-]{8}\.\w+$/;
/** A worker has a policy of its own, like a page. */
const NEEDS_POLICY = /\.html$|worker/;
/** After /u/ and /users/ people write names, which may have a dot as files do. */
const IS_FILE = /^(?!\/(u|users)\/).*\.\w+$/;

interface Client {
  folder: string;
  /** The folder of another build that has this file. */
  findOther: (path: string) => string | undefined;
  webUrl: string;
  previewOf: (path: string) => LinkPreview;
}

/**
 * Serves the built client, if there is one, with its start page for every address that only the client knows, and
 * refuses all others.
 */
export function serveClient(api: Api, client?: Client) {
  const find = client ? finderOf(client) : () => undefined;
  api.setNotFoundHandler(async (request, reply) => {
    const path = request.url.split('?')[0] ?? '';
    const isRead = request.method === 'GET' || request.method === 'HEAD';
    const file = isRead && !/^\/(api|hubs)\//.test(path) && (await find(path));
    if (!file) throw notFound();
    if (IS_FILE.test(path) && !NEEDS_POLICY.test(path)) dropPageHeaders(reply.raw);
    const isLasting = IS_FILE.test(path) && NAMED_BY_CONTENT.test(path);
    void reply.header('cache-control', isLasting ? 'public, max-age=31536000, immutable' : 'no-cache');
    return send(file, request, reply);
  });
}

function finderOf({ folder, findOther, webUrl, previewOf }: Client) {
  const files = readClientFiles(folder);
  const page = new StartPage(join(folder, 'index.html'), webUrl);
  return (path: string) => {
    if (!IS_FILE.test(path)) return page.deliver(previewOf(path));
    const other = files.has(path) ? undefined : findOther(path);
    return other ? readClientFile(join(other, path)) : files.get(path);
  };
}

function send({ type, tag, bodies }: ClientFile, { headers }: FastifyRequest, reply: FastifyReply) {
  void reply.headers({ etag: tag, vary: 'accept-encoding' });
  if (headers['if-none-match']?.includes(tag)) return reply.code(304).send();
  const accepted = String(headers['accept-encoding']);
  const encoding = (['br', 'gzip'] as const).find(each => bodies[each] && accepted.includes(each));
  if (encoding) void reply.header('content-encoding', encoding);
  return reply.type(type).send(bodies[encoding ?? 'identity']);
}
