import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';

/** What a messenger or a search engine shows of a link. */
export interface LinkPreview {
  title: string;
  description: string;
  /** A file of the client. */
  picture: string;
  /** The one address of the page. */
  address?: string;
}

interface Delivered {
  tag: string;
  /** By the name of their encoding. */
  bodies: Record<string, Buffer>;
}

const compress = { br: promisify(brotliCompress), gzip: promisify(gzip) };

/** The client's index.html, with the preview of each link written into it, as messengers run no scripts. */
export class StartPage {
  private readonly page: string;
  private readonly kept = new WeakMap<LinkPreview, Promise<Delivered>>();

  constructor(
    file: string,
    private readonly webUrl: string,
  ) {
    this.page = readFileSync(file, 'utf8');
  }

  /** Each preview is compressed only once, so there must be few of them. */
  deliver(preview: LinkPreview): Promise<Delivered> {
    const known = this.kept.get(preview);
    if (known) return known;
    const page = this.page.replace(/<title>.*?<\/title>/s, () => tagsOf(preview, this.webUrl));
    const made = pack(page);
    this.kept.set(preview, made);
    return made;
  }
}

async function pack(page: string): Promise<Delivered> {
  const identity = Buffer.from(page);
  const [br, gzip] = await Promise.all([compress.br(identity), compress.gzip(identity)]);
  const tag = `"${createHash('sha256').update(identity).digest('base64url').slice(0, 22)}"`;
  return { tag, bodies: { br, gzip, identity } };
}

function tagsOf({ title, description, picture, address }: LinkPreview, webUrl: string): string {
  const texts = {
    'og:title': title,
    'og:description': description,
    'og:image': webUrl + picture,
    ...(address && { 'og:url': address }),
  };
  return [
    `<title>${escape(title)}</title>`,
    `<meta name="description" content="${escape(description)}">`,
    ...Object.entries(texts).map(([name, text]) => `<meta property="${name}" content="${escape(text)}">`),
    ...(address ? [`<link rel="canonical" href="${escape(address)}">`] : []),
  ].join('\n');
}

const escape = (text: string) => text.replace(/[&"<>]/g, sign => `&#${sign.charCodeAt(0)};`);
