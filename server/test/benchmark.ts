import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDatabase } from '../core/database';
import { AccessTokens } from '../core/tokens';
import { createServer } from '../server';

const RUNS = 80; // ten measures stay below what one user may ask at once
export const SECRET = 'bench';

/** A server with one student on a database of its own, to be filled and measured. */
export async function startBenchmark(clientFolder?: string) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const { sql, close } = await openDatabase(undefined, join(folder, 'postgres'));
  const now = new Date();
  const settings = { sql, tokenSecret: SECRET, dataFolder: folder, now: () => now };
  const server = await createServer(settings, clientFolder);

  const user = { phone: '09120000000', firstName: 'سارا', lastName: 'کریمی', passwordHash: '', status: 1 };
  const [{ id: userId }] = await sql<[{ id: string }]>`
    insert into identity.users ${sql(user)} returning id`;
  const headers = { authorization: `Bearer ${new AccessTokens(SECRET).create({ userId, sessionId: '' })}` };
  const request = (method: 'GET' | 'POST', path: string, payload?: object) =>
    server.inject({ method, url: `/api/v1${path}`, headers, ...(payload && { payload }) });

  return {
    sql,
    server,
    now,
    userId,
    request,
    /** For requests and live connections by others. Gives the address. */
    listen: () => server.listen(),
    /** Prints how long it takes and returns the median in milliseconds. */
    async measure(name: string, act: (run: number) => ReturnType<typeof request>): Promise<number> {
      const times: number[] = [];
      for (let run = 0; run < RUNS; run++) {
        const start = performance.now();
        const { statusCode, body } = await act(run);
        times.push(performance.now() - start);
        if (statusCode !== 200) throw new Error(`${name}: ${body}`);
      }
      times.sort((one, other) => one - other);
      const [median, slow] = [times[RUNS >> 1]!, times[Math.floor(RUNS * 0.95)]!];
      console.log(
        `${name.padEnd(22)} ${median.toFixed(1).padStart(6)} ms  (one in twenty: ${slow.toFixed(1)})`,
      );
      return median;
    },
    async end(passed: boolean) {
      await server.close();
      await close();
      rmSync(folder, { recursive: true });
      process.exitCode = passed ? 0 : 1;
    },
  };
}
