interface Failure extends Error {
  code?: string;
  syscall?: string;
  path?: string;
}

const NOT_THE_OWNER = '42501';

/** Why the server does not start: a sentence for whoever runs it, or all that is known if the fault is ours. */
export function describeStartFailure(error: Failure, { host, port }: { host: string; port: number }): string {
  const { code, syscall, path, message } = {
    ...(error.cause as Failure | undefined),
    ...error,
    message: error.message,
  };
  if (code === 'EADDRINUSE') return `PORT ${port} is taken by another program.`;
  if (code === 'EACCES' && syscall === 'listen') {
    return `PORT ${port} is not for this user. Take one from 1024 on.`;
  }
  if (syscall === 'listen' || syscall === 'getaddrinfo') return `HOST ${host} is no address of this machine.`;
  if (path || code === 'ENOSPC') return `DATA_FOLDER can't be used: ${message}`;
  if (code === NOT_THE_OWNER) return `The user of DATABASE_URL must own the database: ${message}`;
  return error.stack ?? message;
}
