import type { FastifyHelmetOptions } from '@fastify/helmet';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { join } from 'node:path';

export interface PageSources {
  /** Where people open the app. */
  webUrl: string;
  /** Of an outside media server for calls. */
  mediaUrl?: string | undefined;
  /** What the outside analytics service may be loaded from and report to. */
  analyticsHosts?: string[] | undefined;
}

/** Lets the app's pages run no script but their own, and no other site put them into a frame. */
export function securityHeaders(
  { webUrl, mediaUrl, analyticsHosts = [] }: PageSources,
  clientFolder?: string,
): FastifyHelmetOptions {
  const ownScripts = clientFolder ? inlineScriptsOf(join(clientFolder, 'index.html')) : [];
  // The service worker asks for pictures by `connectSrc`.
  const outside = [...analyticsHosts, ...(clientFolder ? sealHost(join(clientFolder, 'operator.json')) : [])];
  const media = mediaUrl ? [mediaUrl.replace(/^ws/, 'http'), mediaUrl.replace(/^http/, 'ws')] : [];
  return {
    contentSecurityPolicy: {
      useDefaults: false,
      directives: {
        defaultSrc: ["'self'"],
        scriptSrc: ["'self'", ...ownScripts, ...analyticsHosts],
        scriptSrcAttr: ["'none'"],
        styleSrc: ["'self'", "'unsafe-inline'"], // every component brings its styles along
        imgSrc: ["'self'", 'data:', 'blob:', ...outside],
        mediaSrc: ["'self'", 'data:', 'blob:'],
        // Some browsers don't count live connections as belonging to the page's own address.
        connectSrc: ["'self'", 'data:', 'blob:', webUrl.replace(/^http/, 'ws'), ...media, ...outside],
        workerSrc: ["'self'", 'blob:'],
        objectSrc: ["'none'"],
        baseUri: ["'self'"],
        formAction: ["'self'"],
        frameAncestors: ["'none'"],
      },
    },
    xFrameOptions: { action: 'deny' },
    referrerPolicy: { policy: 'same-origin' },
    crossOriginOpenerPolicy: { policy: 'same-origin-allow-popups' },
    strictTransportSecurity: false, // is up to whoever speaks https, which this server does not
  };
}

/** What only pages and workers obey. With each file of a first visit it would cost a kilobyte. */
const PAGE_HEADERS = [
  'content-security-policy',
  'cross-origin-opener-policy',
  'origin-agent-cluster',
  'x-dns-prefetch-control',
  'x-download-options',
  'x-frame-options',
  'x-permitted-cross-domain-policies',
  'x-xss-protection',
];

export function dropPageHeaders(response: ServerResponse) {
  for (const name of PAGE_HEADERS) response.removeHeader(name);
}

/** Their hashes, as sources of the policy. */
function inlineScriptsOf(page: string): string[] {
  const scripts = readFileSync(page, 'utf8').matchAll(/<script>(.*?)<\/script>/gs);
  return Array.from(
    scripts,
    ([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`,
  );
}

/** Where the registry keeps the picture of the trust seal that the public pages show, if there is one. */
function sealHost(settings: string): string[] {
  if (!existsSync(settings)) return [];
  const { trust } = JSON.parse(readFileSync(settings, 'utf8')) as { trust: { seal: { image: string } } };
  return URL.canParse(trust.seal.image) ? [new URL(trust.seal.image).origin] : [];
}
