import { readFileSync } from 'node:fs';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { type ClientFile, tagOf, typeOf } from './client-files';

/** What a messenger or a search engine shows of a link. */
export interface LinkPreview {
  title: string;
  description: string;
  /** A file of the client. */
  picture: string;
  /** The one address of the page. */
  address?: string;
}

const compress = { br: promisify(brotliCompress), gzip: promisify(gzip) };

/** The client's index.html, with the preview of each link written into it, as messengers run no scripts. */
export class StartPage {
  private readonly page: string;
  private readonly kept = new WeakMap<LinkPreview, Promise<ClientFile>>();

  constructor(
    file: string,
    private readonly webUrl: string,
  ) {
    this.page = readFileSync(file, 'utf8');
  }

  /** Each preview is compressed only once, so there must be few of them. */
  deliver(preview: LinkPreview): Promise<ClientFile> {
    const known = this.kept.get(preview);
    if (known) return known;
    const page = this.page.replace(/<title>.*?<\/title>/s, () => tagsOf(preview, this.webUrl));
    const made = pack(page);
    this.kept.set(preview, made);
    return made;
  }
}

async function pack(page: string): Promise<ClientFile> {
  const identity = Buffer.from(page);
  const [br, gzip] = await Promise.all([compress.br(identity), compress.gzip(identity)]);
  return { type: typeOf('index.html'), tag: tagOf(identity), bodies: { br, gzip, identity } };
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
