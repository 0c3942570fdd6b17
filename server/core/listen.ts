import type { Sql } from './database';
import { logError } from './log';

const FIRST_PAUSE = 100;
const LONGEST_PAUSE = 5_000;

/**
 * Hears a channel of the database. What was said while the connection was lost is never repeated: so `catchUp`
 * runs at first, after each loss and when something heard could not be handled, again and again until it
 * succeeds. Returns what ends this.
 */
export async function listen(
  sql: Sql,
  channel: string,
  heard: (message: string) => unknown,
  catchUp: () => unknown,
): Promise<() => Promise<void>> {
  let timer: NodeJS.Timeout | undefined;
  let isEnded = false;
  const recover = async (pause = FIRST_PAUSE) => {
    clearTimeout(timer);
    try {
      await catchUp();
    } catch (error) {
      if (isEnded) return;
      logError(`Catching up with ${channel} failed.`, error);
      timer = setTimeout(() => void recover(Math.min(2 * pause, LONGEST_PAUSE)), pause);
    }
  };
  const hear = async (message: string) => {
    try {
      await heard(message);
    } catch (error) {
      if (isEnded) return;
      logError(`A message of ${channel} was lost.`, error);
      await recover();
    }
  };
  let isFirst = true;
  const { unlisten } = await sql.listen(
    channel,
    message => void hear(message),
    () => {
      if (!isFirst) void recover();
      isFirst = false;
    },
  );
  await catchUp();
  return async () => {
    isEnded = true;
    clearTimeout(timer);
    await unlisten();
  };
}
