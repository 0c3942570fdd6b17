import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

/** Which build this is: the version from package.json, the commit from git. */
export function buildInfo() {
  const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };
  const [major = 0, minor = 0, patch = 0] = version.split('.').map(Number);
  const commit = currentCommit();
  const buildTime = new Date().toISOString().replace(/\.\d+/, '');
  return {
    version,
    versionCode: major * 10_000 + minor * 100 + patch,
    commit,
    buildTime,
    buildId: `${version}+${commit}.${buildTime.replace(/\D/g, '')}`,
  };
}

function currentCommit(): string {
  try {
    return execFileSync('git', ['rev-parse', '--short', 'HEAD'], { encoding: 'utf8', stdio: 'pipe' }).trim();
  } catch {
    return 'unknown'; // built from an archive, or without git
  }
}
