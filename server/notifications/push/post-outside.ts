import type { LookupAddress } from 'node:dns';
import { Resolver } from 'node:dns/promises';
import http from 'node:http';
import https from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';

/** For the whole answer, however it trickles in. In milliseconds. */
const TIMEOUT_MS = 10_000;
/** A host that has kept us waiting so often in a row gets nothing more for a while. */
const MAX_MISSES = 3;
const REST = 60_000;

const misses = new Map<string, number>();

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

/** Unlike `lookup` it takes none of the few threads that also read files and hash passwords. */
const resolver = new Resolver({ timeout: 2_000, tries: 2 });

/** Looked up once, so that the address that was judged is the one connected to. */
const lookupOutside: LookupFunction = (host, { all }, callback) =>
  void findOutside(host).then(
    addresses =>
      all ? callback(null, addresses) : callback(null, addresses[0]!.address, addresses[0]!.family),
    (error: Error) => callback(error, '', 4),
  );

async function findOutside(host: string): Promise<LookupAddress[]> {
  const [ipv4, ipv6] = await Promise.allSettled([resolver.resolve4(host), resolver.resolve6(host)]);
  const addresses = [
    ...(ipv4.status === 'fulfilled' ? ipv4.value : []).map(address => ({ address, family: 4 })),
    ...(ipv6.status === 'fulfilled' ? ipv6.value : []).map(address => ({ address, family: 6 })),
  ];
  if (!addresses.length || addresses.some(({ address }) => isInside(address))) throw refused(host);
  return addresses;
}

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
  if ((misses.get(url.host) ?? 0) >= MAX_MISSES) throw new Error(`${url.host} did not answer lately.`);
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const { request } = url.protocol === 'https:' ? https : http;
  return new Promise((resolve, reject) => {
    const call = request(
      url,
      { method: 'POST', headers, signal, ...(!isLoopback && { lookup: lookupOutside }) },
      response => {
        response.resume();
        response.on('error', reject);
        misses.delete(url.host);
        resolve(response.statusCode ?? 0);
      },
    );
    call.on('error', error => {
      if (signal.aborted) miss(url.host);
      reject(signal.aborted ? new Error(`${url.host} did not answer.`) : error);
    });
    call.end(body ?? undefined);
  });
}

function miss(host: string) {
  if (!misses.has(host)) setTimeout(() => misses.delete(host), REST).unref();
  misses.set(host, (misses.get(host) ?? 0) + 1);
}
