import { lookup } from 'node:dns/promises';
import { BlockList, isIP } from 'node:net';

/** Addresses that lead to this machine or to others in its network. */
const LOCAL = new BlockList();
for (const [address, prefix] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
] as const) {
  LOCAL.addSubnet(address, prefix, 'ipv4');
}
for (const [address, prefix] of [
  ['::', 127],
  ['fc00::', 7],
  ['fe80::', 10],
] as const) {
  LOCAL.addSubnet(address, prefix, 'ipv6');
}

const isLocal = (address: string): boolean => LOCAL.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

export class LocalAddressError extends Error {
  constructor(host: string) {
    super(`It leads to ${host}, which is on this computer or in its network`);
  }
}

/** Throws when the host of an address is this machine or another one in its network; also when nobody knows it. */
export async function refuseLocal({ hostname }: URL): Promise<void> {
  const name = hostname.replace(/^\[|\]$/g, '');
  const found = isIP(name) ? [name] : await addressesOf(name);
  if (found.some(isLocal)) throw new LocalAddressError(hostname);
}

async function addressesOf(name: string): Promise<string[]> {
  try {
    return (await lookup(name, { all: true })).map(({ address }) => address);
  } catch (cause) {
    throw new Error(`${name} is unknown`, { cause });
  }
}
