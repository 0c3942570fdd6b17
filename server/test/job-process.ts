// A process that runs jobs of the kind "test.count", for tests that kill it.
import { connect } from '../core/database';
import { JobRunner } from '../core/job-runner';

const [socketFolder = '', database = ''] = process.argv.slice(2);
const runner = new JobRunner(connect({ socketFolder, database }), () => new Date());
await runner.start({
  'test.count': {
    async run(tx, { key }) {
      await tx`insert into counted select ${key} from pg_sleep(0.002)`;
    },
  },
});
process.send?.('started');
