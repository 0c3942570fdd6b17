import files from '@fastify/static';
import { mkdirSync } from 'node:fs';
import type { Api } from '../core/api';
import { PictureStore } from './picture-store';

/** Serves what people uploaded. Each address keeps its content for ever, and a canvas may draw it. */
export async function serveUploads(api: Api, dataFolder: string) {
  const { folder: root } = new PictureStore(dataFolder);
  mkdirSync(root, { recursive: true });
  await api.register(files, {
    root,
    prefix: '/uploads/',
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
