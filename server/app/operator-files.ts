import files from '@fastify/static';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Api } from '../core/api';
import { notFound } from '../core/refusal';

/** Serves what the operator lays into the data folder for everybody: the Android app, and papers such as a certificate. */
export async function serveOperatorFiles(api: Api, dataFolder: string) {
  for (const name of ['document', 'downloads']) {
    const root = join(dataFolder, name);
    mkdirSync(root, { recursive: true });
    await api.register(
      async scope => {
        scope.setNotFoundHandler(refuse); // or else the app would open instead
        scope.get('/', refuse);
        await scope.register(files, {
          root,
          decorateReply: false,
          index: false,
          setHeaders: reply => {
            void reply.headers({
              'x-content-type-options': 'nosniff',
              'x-frame-options': 'SAMEORIGIN', // the certificate is shown in a page of ours
              'content-security-policy': "default-src 'none'; frame-ancestors 'self'",
            });
          },
        });
      },
      { prefix: `/${name}` },
    );
  }
}

function refuse(): never {
  throw notFound();
}
