import { networkInterfaces } from 'node:os';

/** Where browsers send their sound. */
export interface MediaAddress {
  /** IP addresses, the best first. Behind a NAT, the public one. */
  addresses: string[];
  udpPort: number;
}

/** What to announce when no address is set. Loopback is not enough: Firefox does not connect to it. */
export function ownAddresses(): string[] {
  return Object.values(networkInterfaces()).flatMap((entries = []) =>
    entries.filter(({ family }) => family === 'IPv4').map(({ address }) => address),
  );
}
