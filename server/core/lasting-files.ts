import files from '@fastify/static';
import { mkdirSync } from 'node:fs';
import type { Api } from './api';

/** Serves the files of a folder, each of which keeps its content for ever. A canvas may draw them. */
export async function serveLastingFiles(api: Api, prefix: string, root: string) {
  mkdirSync(root, { recursive: true });
  await api.register(files, {
    root,
    prefix,
    decorateReply: false,
    index: false,
    cacheControl: false,
    setHeaders: reply => {
      void reply.headers({
        'cache-control': 'public, max-age=31536000, immutable',
        'access-control-allow-origin': '*',
        'cross-origin-resource-policy': 'cross-origin',
        'content-security-policy': "default-src 'none'",
        'x-content-type-options': 'nosniff',
      });
    },
  });
}
