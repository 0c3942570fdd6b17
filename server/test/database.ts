/*
 * Starts a throwaway PostgreSQL for the whole test run and prepares the database "template" in it.
 * The socket folder is provided to the tests, which connect through it and make their own copies.
 * The function returned at the end is the teardown.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { connect } from '../core/database';
import { startLocalPostgres } from '../core/local-postgres';
import { prepareDatabase } from './prepare-database';

declare module 'vitest' {
  interface ProvidedContext {
    socketFolder: string;
  }
}

/** Runs once before all tests: a PostgreSQL of their own, with a migrated template that each test copies. */
export default async function setup({ provide }: TestProject) {
  const folder = mkdtempSync(join(tmpdir(), 'test-data-'));
  const { POSTGRES_PROGRAMS: programs } = process.env; // the folder of another version than npm's
  // Without fsync a crash of the machine could ruin the data, which matters little here as the
  // folder is deleted afterwards.
  const { socketFolder, stop } = await startLocalPostgres(
    join(folder, 'postgres'),
    ['fsync=off', 'max_connections=1000'],
    programs
      ? {
          initdb: join(programs, 'initdb'),
          postgres: join(programs, 'postgres'),
          locale: ['--locale=C.UTF-8'],
        }
      : undefined,
  );
  const admin = connect({ socketFolder });
  await admin`create database template`;
  await admin.end();
  const template = connect({ socketFolder, database: 'template' });
  await prepareDatabase(template, folder);
  // PostgreSQL refuses to copy a database while others are connected to it, so this connection
  // must end before any test starts.
  await template.end();
  provide('socketFolder', socketFolder);

  return async () => {
    // The server must stop first, as it still uses the files in this folder.
    await stop();
    rmSync(folder, { recursive: true });
  };
}
