import type { FastifyRequest } from 'fastify';
import { randomUUID } from 'node:crypto';
import { type FileHandle, mkdir, open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import type { Api } from '../core/api';
import { Refusal } from '../core/refusal';

const MAX_BYTES = 6 * 1024 * 1024;
const FORM_BYTES = 64 * 1024; // around the file

const tooLarge = () => new Refusal(413, 'System.TooLarge', 'حجم عکس باید کمتر از ۶ مگابایت باشد.');

/**
 * Lets the routes of this scope take a form, of which they get what reads the file in the field "file", once. Until
 * then it waits on the disk: the memory is there for all.
 */
export function acceptFiles(api: Api, dataFolder: string) {
  const folder = join(dataFolder, 'incoming');
  api.addContentTypeParser(
    'multipart/form-data',
    async ({ headers }: FastifyRequest, payload: Readable): Promise<() => Promise<Buffer>> => {
      if (Number(headers['content-length']) > MAX_BYTES + FORM_BYTES) throw tooLarge();
      const form = await openNameless(folder);
      try {
        await receive(payload, form);
      } catch (error) {
        await form.close();
        if (payload.errored) throw new Refusal(400, 'System.BadRequest', 'یک عکس انتخاب کن.'); // the sender has gone
        throw error;
      }
      return () => readFile(form, headers['content-type'] ?? '').finally(() => form.close());
    },
  );
}

/** A file that is gone as soon as it is closed, also by a crash. */
async function openNameless(folder: string): Promise<FileHandle> {
  await mkdir(folder, { recursive: true });
  const path = join(folder, randomUUID());
  const file = await open(path, 'wx+', 0o600);
  await rm(path);
  return file;
}

async function receive(payload: Readable, form: FileHandle) {
  let size = 0;
  // A payload that is destroyed takes the connection with it, and nobody hears what was wrong.
  for await (const chunk of payload.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_BYTES + FORM_BYTES) throw tooLarge();
    await form.appendFile(chunk);
  }
}

async function readFile(form: FileHandle, type: string): Promise<Buffer> {
  const { size } = await form.stat();
  const { buffer } = await form.read(new Uint8Array(size), 0, size, 0);
  const sent = await new Response(buffer, { headers: { 'content-type': type } })
    .formData()
    .catch(() => undefined);
  const file = sent?.get('file');
  if (!(file instanceof Blob)) throw new Refusal(400, 'System.BadRequest', 'یک عکس انتخاب کن.');
  if (file.size > MAX_BYTES) throw tooLarge();
  return Buffer.from(await file.arrayBuffer());
}
