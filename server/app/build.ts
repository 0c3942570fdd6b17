/*
 * Reads the build's details from version.json in the client's folder. Without a folder or file,
 * blank values let the server run without a client; malformed JSON throws.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildInfo } from '#contract/app';

/** The build of the client that this server serves. */
export function readBuild(clientFolder?: string): BuildInfo {
  const path = clientFolder && join(clientFolder, 'version.json');
  if (path && existsSync(path)) return JSON.parse(readFileSync(path, 'utf8')) as BuildInfo;
  return { version: '0.0.0', versionCode: 0, commit: '', buildTime: '', buildId: '' };
}
