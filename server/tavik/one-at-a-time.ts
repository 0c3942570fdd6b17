import { SlotsWithRest } from '../core/slots';

const reading = new SlotsWithRest();

/**
 * For what the coach reads of a student, which takes a dozen connections to the database at once, and for what it makes
 * of that by itself. Requests that wait for a language model have no other limit to how many run at a time.
 */
export const oneAtATime = <Result>(userId: string, read: () => Promise<Result>): Promise<Result> =>
  reading.run(userId, read);
