/*
 * Builds the robots file and the site map once, while the routes are set up, and answers requests
 * with these same two strings.
 */
import { publicPages } from '#contract/rules/public-pages';
import type { Api } from '../core/api';

/** Tells search engines what there is to read, by its full address. */
export function serveCrawlerFiles(api: Api, webUrl: string) {
  const rules = `User-agent: *\nDisallow: /api/\nDisallow: /hubs/\nSitemap: ${webUrl}/sitemap.xml\n`;
  const addresses = publicPages.map(path => `<url><loc>${webUrl}${path}</loc></url>`).join('');
  const siteMap = `<?xml version="1.0" encoding="UTF-8"?>
<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">${addresses}</urlset>`;

  api.get('/robots.txt', (_request, reply) => reply.type('text/plain').send(rules));
  api.get('/sitemap.xml', (_request, reply) => reply.type('application/xml').send(siteMap));
}
