import { environment } from '../environment';

/** What the home-screen widget of the phone app opens. */
const WIDGET_ROUTES: Partial<Record<string, string>> = {
  home: '/home',
  focus: '/activity?tab=focus',
  live: '/activity?tab=live',
};

/** The route that a link opened on the phone leads to, or null when it is none of ours. */
export function linkRoute(link: string): string | null {
  // Taken apart by hand: older web views find no host in links with a scheme of one's own.
  const [, scheme, host, path, query = ''] = /^([\w+.-]+):\/\/([^/?#]*)([^?#]*)(\?[^#]*)?/.exec(link) ?? [];
  if (scheme === undefined || host === undefined || path === undefined) return null;

  const isOwn = scheme.toLowerCase().startsWith(environment.appId);
  if (isOwn && host === 'widget') return WIDGET_ROUTES[path.slice(1)] ?? null;

  const webHost = new URL(environment.webUrl).host;
  const isWeb = scheme.toLowerCase() === 'https' && [webHost, `www.${webHost}`].includes(host.toLowerCase());
  const route = path + query;
  return (isOwn || isWeb) && route !== '' && route !== '/' ? route : null;
}
