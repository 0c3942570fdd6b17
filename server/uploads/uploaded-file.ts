import type { FastifyRequest } from 'fastify';
import type { Api } from '../core/api';
import { Refusal } from '../core/refusal';

const MAX_BYTES = 6 * 1024 * 1024;
const FORM_BYTES = 64 * 1024; // around the file

const tooLarge = () => new Refusal(413, 'System.TooLarge', 'حجم عکس باید کمتر از ۶ مگابایت باشد.');

/** Lets the routes of this scope take a form, of which they get the file in the field "file". */
export function acceptFiles(api: Api) {
  api.addContentTypeParser(
    'multipart/form-data',
    { parseAs: 'buffer', bodyLimit: MAX_BYTES + FORM_BYTES },
    async ({ headers }: FastifyRequest, body: Buffer) => {
      const form = new Response(new Uint8Array(body), {
        headers: { 'content-type': headers['content-type'] ?? '' },
      });
      const file = (await form.formData().catch(() => undefined))?.get('file');
      if (!(file instanceof Blob)) throw new Refusal(400, 'System.BadRequest', 'یک عکس انتخاب کن.');
      if (file.size > MAX_BYTES) throw tooLarge();
      return Buffer.from(await file.arrayBuffer());
    },
  );
}
