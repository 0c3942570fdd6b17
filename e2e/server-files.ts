import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';

const { E2E_FOLDER: folder = 'test-results' } = process.env;

/** Where the server lies in a few files, of which `main.js` starts it. */
export const serverFolder = `${folder}/server`;
export const emptyData = `${folder}/empty-data`;

/** Fills a data folder for a new server. The database keeps its owner, which Node's own copying would not do. */
export function copyEmptyData(to: string) {
  mkdirSync(to, { recursive: true });
  execFileSync('cp', ['-a', `${emptyData}/.`, to]);
}
