import { foldPersianText } from './persian-text';

interface Network {
  hosts: string[];
  /** Followed by a name it is the address of that profile. */
  profiles: string;
}

const networks = {
  instagram: { hosts: ['instagram.com', 'www.instagram.com'], profiles: 'https://instagram.com/' },
  telegram: {
    hosts: ['t.me', 'telegram.me', 'telegram.org'].flatMap(host => [host, `www.${host}`]),
    profiles: 'https://t.me/',
  },
  youtube: {
    hosts: ['youtube.com', 'www.youtube.com', 'm.youtube.com', 'youtu.be'],
    profiles: 'https://youtube.com/@',
  },
} satisfies Record<string, Network>;

export type SocialNetwork = keyof typeof networks | 'website';

export const socialFields = {
  instagramUrl: 'instagram',
  telegramUrl: 'telegram',
  youtubeUrl: 'youtube',
  websiteUrl: 'website',
} as const satisfies Record<string, SocialNetwork>;

/** Makes a link of what people type: a whole address, one without its scheme, or the name they go by there. */
export function normaliseSocialLink(network: SocialNetwork, typed: string): string {
  const text = typed.trim();
  if (!text || /^https?:\/\//i.test(text)) return text;
  if (network === 'website') return `https://${text}`;
  const { hosts, profiles } = networks[network];
  if (hosts.includes(hostOf(text))) return `https://${text}`;
  const name = text.replace(/^@+/, '').replace(/^\/+/, '');
  return name && profiles + name;
}

/** The link in its full form, if a browser may follow it. */
export function safeHttpUrl(text: string): string | null {
  const url = parse(text);
  return url && /^https?:$/.test(url.protocol) ? url.href : null;
}

export function isInvalidProfileLink(network: SocialNetwork, typed: string): boolean {
  const text = foldPersianText(typed).trim();
  if (!text) return false;
  if (/\s/.test(text) || /^(?!https?:)[a-z][a-z\d+.-]*:/i.test(text)) return true;
  const link = safeHttpUrl(normaliseSocialLink(network, text));
  return !link || (network === 'website' && !hostOf(link).includes('.'));
}

function hostOf(text: string): string {
  return parse(/^[a-z][a-z\d+.-]*:\/\//i.test(text) ? text : `https://${text}`)?.hostname ?? '';
}

function parse(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}
