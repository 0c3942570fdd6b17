import * as z from 'zod';

/** A moment as text on its way here, and as a date afterwards. Nothing else is checked where it is none. */
export const Instant = z.iso.datetime({ error: 'زمان درست نیست.', abort: true }).pipe(z.coerce.date());
