import { SlotsOfEach } from '../core/slots';

const reading = new SlotsOfEach(1);

/**
 * For what the coach reads of a student: it takes a dozen connections to the database at once. Requests that wait for
 * a language model have no other limit to how many run at a time.
 */
export const oneAtATime = <Result>(userId: string, read: () => Promise<Result>): Promise<Result> =>
  reading.run(userId, read);
