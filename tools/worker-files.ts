import { readdirSync, readFileSync } from 'node:fs';

interface WorkerConfig {
  assetGroups: { resources: { files: string[] } }[];
}

/**
 * Fails when the service worker is told to keep a file that has another name now: it would say nothing, and the screen
 * would be missing without a network.
 */
export function checkWorkerFiles(folder: string, config: string) {
  const { assetGroups } = JSON.parse(readFileSync(config, 'utf8')) as WorkerConfig;
  const built = readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(name => `/${name}`);
  const patterns = assetGroups.flatMap(({ resources }) => resources.files);
  const missing = patterns.filter(pattern => !built.some(name => matches(name, pattern)));
  if (missing.length) throw new Error(`${config} names what no built file has: ${missing.join(', ')}`);
}

function matches(name: string, pattern: string) {
  const text = pattern.replace(/[.+]/g, '\\$&').replace(/\*+/g, stars => (stars === '*' ? '[^/]*' : '.*'));
  return new RegExp(`^${text}$`).test(name);
}
