import type * as z from 'zod';
import { Refusal } from '../core/refusal';

/** Where a page of a list ended: what the next one begins after. */
export const writeCursor = (place: readonly unknown[]) =>
  Buffer.from(JSON.stringify(place)).toString('base64url');

export function readCursor<Schema extends z.ZodType>(schema: Schema, cursor: string): z.output<Schema> {
  try {
    return schema.parse(JSON.parse(Buffer.from(cursor, 'base64url').toString()));
  } catch {
    throw new Refusal(
      400,
      'Room.CursorInvalid.Validation',
      'فهرست عوض شده است. دوباره از اول بارگذاری کنید.',
    );
  }
}
