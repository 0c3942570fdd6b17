import { isIPv6 } from 'node:net';

/**
 * Who counts as one when requests are counted by their address: with IPv6 all of a /64, which is the least that a
 * single connection gets.
 */
export function networkOf(address: string): string {
  if (!isIPv6(address)) return address;
  const [start = '', end] = address.toLowerCase().split('::');
  if (start === '' && end?.includes('.')) return end.replace('ffff:', ''); // an IPv4 address in the form of IPv6
  const groupsOf = (text: string) => text.split(':').filter(Boolean);
  const [first, last] = [groupsOf(start), groupsOf(end ?? '')];
  const zeros = Array<string>(8 - first.length - last.length).fill('0');
  const network = [...first, ...zeros, ...last].slice(0, 4).map(group => parseInt(group, 16).toString(16));
  return `${network.join(':')}::/64`;
}
