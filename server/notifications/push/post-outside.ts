import { lookup } from 'node:dns';
import http from 'node:http';
import https from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';

const TIME_LIMIT = 20_000;

const inside = new BlockList();
for (const [address, prefix] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
] as const) {
  inside.addSubnet(address, prefix);
}
for (const [address, prefix] of [
  ['::', 127],
  ['64:ff9b::', 96],
  ['fc00::', 7],
  ['fe80::', 10],
  ['ff00::', 8],
] as const) {
  inside.addSubnet(address, prefix, 'ipv6');
}

const isInside = (address: string) => inside.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

/** Looked up once, so that the address that was judged is the one connected to. */
const lookupOutside: LookupFunction = (host, options, callback) =>
  lookup(host, { ...options, all: true }, (error, addresses) => {
    const wrong = error ?? (addresses.some(({ address }) => isInside(address)) ? refused(host) : null);
    const [first] = addresses ?? [];
    if (wrong || !first) callback(wrong ?? refused(host), '', 4);
    else if (options.all) callback(null, addresses);
    else callback(null, first.address, first.family);
  });

const refused = (host: string) => new Error(`${host} is no address on the open internet.`);

interface Message {
  endpoint: string;
  headers: Record<string, string | number>;
  body: Buffer | null;
}

/**
 * Posts to an address that somebody else has named, which must not lead into our own network. Gives the status; a
 * redirect is not followed. For tests, loopback can be let through.
 */
export async function postOutside(
  { endpoint, headers, body }: Message,
  allowLoopback = false,
): Promise<number> {
  const url = new URL(endpoint);
  const host = url.hostname.replace(/^\[|\]$/g, '');
  const isLoopback = allowLoopback && host === '127.0.0.1';
  if (!isLoopback && (url.protocol !== 'https:' || (isIP(host) && isInside(host)))) throw refused(host);
  const { request } = url.protocol === 'https:' ? https : http;
  return new Promise((resolve, reject) => {
    const call = request(
      url,
      { method: 'POST', headers, timeout: TIME_LIMIT, ...(!isLoopback && { lookup: lookupOutside }) },
      response => {
        response.resume();
        response.on('error', reject);
        resolve(response.statusCode ?? 0);
      },
    );
    call.on('timeout', () => call.destroy(new Error(`${host} did not answer.`)));
    call.on('error', reject);
    call.end(body ?? undefined);
  });
}
