import type { FastifyServerOptions } from 'fastify';

/** One JSON object a line for programs to read, or text for people, who get only what went wrong. */
export type LogFormat = 'json' | 'text';

interface Line {
  msg: string;
  err?: { stack: string };
}

export function createLog(format: LogFormat): FastifyServerOptions['logger'] {
  return {
    level: format === 'json' ? 'info' : 'warn',
    serializers: {
      // What else an error of the database carries may hold phone numbers and codes.
      err: ({ name, message, stack = '', code }) => ({ type: name, message, stack, code }),
    },
    stream: { write: format === 'json' ? line => process.stdout.write(line) : writeText },
  };
}

const OF_THE_LOG = ['level', 'time', 'pid', 'hostname', 'reqId', 'msg', 'err'];

function writeText(text: string) {
  const line = JSON.parse(text) as Line;
  const details = Object.entries(line).filter(([name]) => !OF_THE_LOG.includes(name));
  console.error(line.msg, ...details.map(([, value]) => value as unknown), line.err?.stack ?? '');
}
