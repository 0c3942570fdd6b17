// Fills the app's database with students, to try the app or to measure it: npm run fill -- 60
import { migrate } from '../core/migrations';
import { openRunningDatabase } from '../core/running-database';
import { readSettings } from '../operator-settings';
import { subsystems } from '../subsystems';
import { fill } from './fill';

const count = Number(process.argv[2] ?? 60);
if (!Number.isInteger(count) || count < 1) {
  throw new Error('Write behind it how many students: npm run fill -- 60');
}

const { sql, close } = await openRunningDatabase(readSettings(process.env));
try {
  await migrate(
    sql,
    subsystems.map(({ name }) => name),
  );
  const [first] = await fill(sql, count, new Date());
  const [{ phone }] = await sql<[{ phone: string }]>`select phone from identity.users where id = ${first!}`;
  console.log(`${count} students are in. Sign in as the most diligent with ${phone} and a code.`);
} finally {
  await close();
}
