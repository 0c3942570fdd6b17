import sharp from 'sharp';
import { Refusal } from '../core/refusal';
import { FairSlots } from '../core/slots';

/** The size of what is kept, in pixels. */
export interface Frame {
  width: number;
  height: number;
}

/** A small file can hold a picture that takes gigabytes when it is unpacked. */
const MAX_PIXELS = 50_000_000;
/** A JPEG may come in ever finer scans, usually ten, and each takes as long as all of its pixels do. */
const MAX_SCANS = 50;
const AT_ONCE = 2;

// Other formats are not even tried: what a file is, its content says, not its name.
sharp.block({ operation: ['VipsForeignLoad'] });
sharp.unblock({
  operation: [
    'VipsForeignLoadJpegBuffer',
    'VipsForeignLoadPngBuffer',
    'VipsForeignLoadWebpBuffer',
    'VipsForeignLoadNsgifBuffer',
  ],
});
sharp.cache(false);

const turns = new FairSlots(AT_ONCE);

/** What a user has sent, which is read when its turn has come. */
export interface Upload {
  userId: string;
  read: () => Promise<Buffer>;
}

/** A new picture in place of the given one, upright and without what the camera wrote into it. */
export const encodePicture = ({ userId, read }: Upload, frame: Frame): Promise<Buffer> =>
  turns.run(userId, async () => encode(await read(), frame));

async function encode(picture: Buffer, { width, height }: Frame): Promise<Buffer> {
  try {
    if (countScans(picture) > MAX_SCANS) throw new Error('The picture has too many scans.');
    return await sharp(picture, { limitInputPixels: MAX_PIXELS, failOn: 'error' })
      .autoOrient()
      .resize({ width, height, fit: 'cover' })
      .webp({ quality: 82 })
      .toBuffer();
  } catch {
    throw new Refusal(
      415,
      'Identity.NotAPicture',
      'این عکس باز نشد. یک عکس JPG، PNG، WebP یا GIF دیگر انتخاب کن.',
    );
  }
}

const JPEG = Buffer.from('ffd8', 'hex');
const SCAN = Buffer.from('ffda', 'hex');

function countScans(picture: Buffer): number {
  if (picture.indexOf(JPEG) !== 0) return 0;
  let count = 0;
  for (let at = picture.indexOf(SCAN); at >= 0; at = picture.indexOf(SCAN, at + 2)) count++;
  return count;
}
