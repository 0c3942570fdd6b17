export interface LinkTarget {
  href: string;
  /** Of a web address, without "www.". */
  host: string | null;
  internal: boolean;
}

const LONGEST_TARGET = 2048;

/** The screens that a reply may lead to, by the first part of their address. */
const internalLinkRoots = new Set([
  'home',
  'study',
  'activity',
  'planning',
  'calendar',
  'analytics',
  'profile',
  'settings',
  'leaderboard',
  'rooms',
  'tools',
  'tavik',
  'invite',
  'knowledge',
  'search',
  'contact',
]);

/** Spaces, controls, joiners, direction marks and fillers: they could make an address look like another. */
const INVISIBLE =
  /[\u0000-\u0020\u007F-\u009F\u00AD\u034F\u061C\u115F\u1160\u17B4\u17B5\u180B-\u180E\u200B-\u200F\u2028-\u202F\u205F-\u206F\u2800\u3000\uFE00-\uFE0F\uFEFF]/g;

const withoutWww = (host: string) => host.replace(/^www\./i, '');

/** Null for a target that a reply must not lead to. */
export function safeLinkTarget(target: unknown): LinkTarget | null {
  if (typeof target !== 'string') return null;
  const clean = target.replace(INVISIBLE, '');
  if (!clean || clean.length > LONGEST_TARGET) return null;
  if (clean.startsWith('/') && !clean.startsWith('//') && !clean.includes('\\')) {
    const root = clean.slice(1).split(/[/?#]/, 1)[0]!.toLowerCase();
    return internalLinkRoots.has(root) ? { href: clean, host: null, internal: true } : null;
  }
  let url: URL;
  try {
    url = new URL(clean);
    if (url.protocol === 'mailto:') {
      const isAddress = /^[^\s@]+@[^\s@]+$/.test(decodeURIComponent(url.pathname));
      return isAddress ? { href: url.href, host: null, internal: false } : null;
    }
  } catch {
    return null;
  }
  const isWeb = url.protocol === 'http:' || url.protocol === 'https:';
  if (!isWeb || url.username || url.password || !url.hostname) return null;
  return { href: url.href, host: withoutWww(url.hostname), internal: false };
}

/** The host that the words of a link name, or null where they name none. */
export function linkLabelHost(label: string): string | null {
  const words = withoutWww(label.trim().replace(/^https?:\/\//i, ''));
  return /^([a-z\d-]+(?:\.[a-z\d-]+)+)(?:[/?#]\S*)?$/i.exec(words)?.[1]!.toLowerCase() ?? null;
}
