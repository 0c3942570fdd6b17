import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

/** What a messenger or a search engine shows of a link. */
export interface LinkPreview {
  title: string;
  description: string;
  /** A file of the client. */
  picture: string;
  /** The one address of the page. */
  address?: string;
  /** It is made anew for each request, so compressing it must be quick. */
  isBrief?: boolean;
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

  /** A preview that comes again is compressed only once. */
  deliver(preview: LinkPreview): Promise<Delivered> {
    const known = this.kept.get(preview);
    if (known) return known;
    const page = this.page.replace(/<title>.*?<\/title>/s, () => tagsOf(preview, this.webUrl));
    const made = pack(page, preview.isBrief ? 4 : constants.BROTLI_MAX_QUALITY);
    this.kept.set(preview, made);
    return made;
  }
}

async function pack(page: string, quality: number): Promise<Delivered> {
  const identity = Buffer.from(page);
  const [br, gzip] = await Promise.all([
    compress.br(identity, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } }),
    compress.gzip(identity),
  ]);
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
