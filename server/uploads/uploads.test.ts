/*
 * Sends pictures to a running server through the profile routes and checks what is kept, served
 * and refused. The first test follows one avatar from upload to replacement and removal. The
 * second goes through bad or oversized files, with accepted ones close to the limits for
 * comparison. The last sends a form to a route that takes none.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import type { UserRecord } from '#contract/identity';
import { startServer } from '../test/server';

const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#2563EB' } });

function form(content: Buffer<ArrayBuffer> | string, name = 'face.png') {
  const data = new FormData();
  data.append('file', new Blob([content]), name);
  return data;
}

test('an uploaded picture is made anew, served to anybody, and gone once it is replaced', async () => {
  const { signUp, address } = await startServer();
  const sara = await signUp();
  const upload = async (content: Buffer<ArrayBuffer>) => {
    const { data } = await sara.post<UserRecord>('/identity/profile/avatar', form(content));
    return address + data!.avatarUrl!;
  };
  // Orientation 6 marks the picture as lying on its side, which puts metadata into the file that
  // must be missing from the kept one.
  const turned = await picture(60, 30).withMetadata({ orientation: 6 }).jpeg().toBuffer();
  const first = await upload(turned);
  const response = await fetch(first);
  expect(Object.fromEntries(response.headers)).toMatchObject({
    'content-type': 'image/webp',
    'access-control-allow-origin': '*',
    'cross-origin-resource-policy': 'cross-origin',
    'cache-control': 'public, max-age=31536000, immutable',
  });
  const kept = await sharp(await response.arrayBuffer()).metadata();
  expect(kept).toMatchObject({ width: 512, height: 512 });
  expect(kept.exif).toBeUndefined();

  await upload(await picture(10, 10).png().toBuffer());
  // The new upload got an address of its own, and the old file must be gone with its address.
  expect((await fetch(first)).status).toBe(404);
  await sara.put('/identity/profile/appearance', { avatarPreset: 'scholar', clearAvatarUpload: true });
  const { data } = await sara.get<UserRecord>('/identity/me');
  expect(data).toMatchObject({ avatarPreset: 'scholar' });
  expect(data?.avatarUrl).toBeUndefined();
});

test('refuses what is no picture, too large, or would unpack to too much', async () => {
  const { signUp } = await startServer();
  const sara = await signUp();
  const status = async (body: object) => (await sara.post('/identity/profile/cover', body)).status;
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  const png = await picture(9, 9).png().toBuffer();

  // The name says PNG, but the content decides.
  expect(await status(form(svg, 'picture.png'))).toBe(415);
  // A real picture, but in a format whose loader is blocked.
  expect(await status(form(await picture(9, 9).tiff().toBuffer()))).toBe(415);
  // The signature of a PNG is there, but the file breaks off after 60 bytes.
  expect(await status(form(png.subarray(0, 60)))).toBe(415);
  const inScans = await picture(9, 9).jpeg({ progressive: true }).toBuffer();
  expect(await status(form(Buffer.from(inScans)))).toBe(200);
  // From the last scan marker up to the two bytes that end the file, so that this scan can be
  // repeated in front of them.
  const [scan, end] = [
    inScans.subarray(inScans.lastIndexOf('ffda', undefined, 'hex'), -2),
    inScans.subarray(-2),
  ];
  // A hundred more scans than the accepted picture above, and so beyond the 50 allowed, though the
  // file stays small.
  const endless = Buffer.concat([inScans.subarray(0, -2), ...Array<Buffer>(100).fill(scan), end]);
  expect(await status(form(endless))).toBe(415);
  // In one colour it packs into a small file, but 9000 × 9000 makes 81 million pixels, above the
  // limit of 50 million.
  expect(await status(form(await picture(9000, 9000).png().toBuffer()))).toBe(415);
  // One byte above 6 MiB. The form as a whole still fits the allowance around the file, so it is
  // received and only the size of the file itself refuses it.
  expect(await status(form(Buffer.concat([png, Buffer.alloc(6 * 1024 * 1024 - png.length + 1)])))).toBe(413);
  // Here the form as a whole is too large, and the sender must still get a readable answer instead
  // of a broken connection.
  expect(await sara.post('/identity/profile/cover', form(Buffer.alloc(8 * 1024 * 1024)))).toMatchObject({
    status: 413,
    errorCode: 'System.TooLarge',
  });
  // Exactly 6 MiB is accepted; the zeros after the end of the PNG don't spoil it.
  expect(await status(form(Buffer.concat([png, Buffer.alloc(6 * 1024 * 1024 - png.length)])))).toBe(200);
  expect(await status({ file: 'x' })).toBe(400);
});

test('a file that no route asks for is not taken', async () => {
  const sara = await (await startServer()).signUp();
  expect(await sara.post('/identity/profile/milestones', form('x'))).toMatchObject({ status: 415 });
});
