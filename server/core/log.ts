import type { FastifyServerOptions } from 'fastify';
import { hostname } from 'node:os';

/** One JSON object a line for programs to read, or text for people, who get only what went wrong. */
export type LogFormat = 'json' | 'text';

interface Line {
  msg: string;
  err?: { stack: string };
}

const ERROR = 50;
const OF_THE_LOG = ['level', 'time', 'pid', 'hostname', 'reqId', 'msg', 'err'];

const writers: Record<LogFormat, (line: string) => unknown> = {
  json: line => process.stdout.write(line),
  text: writeText,
};

/** That of the server started last; a process has only one outside of tests. */
let currentFormat: LogFormat = 'text';
export const logFormat = () => currentFormat;

export function setLogFormat(format: LogFormat) {
  currentFormat = format;
}

/** What Fastify logs with. */
export function createLog(format: LogFormat): FastifyServerOptions['logger'] {
  setLogFormat(format);
  return {
    level: format === 'json' ? 'info' : 'warn',
    serializers: { err: describe },
    stream: { write: writers[format] },
  };
}

/** Logs what went wrong outside of a request. */
export function logError(msg: string, error: unknown, details: object = {}) {
  const err = describe(error instanceof Error ? error : new Error(String(error)));
  const source = { level: ERROR, time: Date.now(), pid: process.pid, hostname: hostname() };
  writers[currentFormat](JSON.stringify({ ...source, ...details, err, msg }) + '\n');
}

/** What else an error of the database carries may hold phone numbers and codes. */
function describe({ name, message, stack = '', code, cause }: Error & { code?: unknown }) {
  const { message: reason, code: kind } = (cause ?? {}) as { message?: string; code?: string };
  const because = reason || kind; // "fetch failed" says nothing
  return { type: name, message, stack: because ? `${stack}\nCaused by: ${because}` : stack, code };
}

function writeText(text: string) {
  const line = JSON.parse(text) as Line;
  const details = Object.entries(line).filter(([name]) => !OF_THE_LOG.includes(name));
  console.error(line.msg, ...details.map(([, value]) => value as unknown), line.err?.stack ?? '');
}
