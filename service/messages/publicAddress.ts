import { lookup as resolve } from "node:dns";
import { BlockList, isIP, type LookupFunction } from "node:net";

const inner = new BlockList();
for (const [network, bits] of [
  ["0.0.0.0", 8],
  ["10.0.0.0", 8],
  ["100.64.0.0", 10],
  ["127.0.0.0", 8],
  ["169.254.0.0", 16],
  ["172.16.0.0", 12],
  ["192.0.0.0", 24],
  ["192.168.0.0", 16],
  ["198.18.0.0", 15],
  ["224.0.0.0", 3],
] as const) {
  inner.addSubnet(network, bits, "ipv4");
}
// These carry an IPv4 address inside, which may be any of the above.
inner.addSubnet("2001::", 32, "ipv6");
inner.addSubnet("2002::", 16, "ipv6");
const outer = new BlockList();
outer.addSubnet("2000::", 3, "ipv6");

/** Whether an address belongs to the open internet. */
export function isPublicAddress(address: string): boolean {
  if (isIP(address) === 4) return !inner.check(address, "ipv4");
  return outer.check(address, "ipv6") && !inner.check(address, "ipv6");
}

/**
 * Resolves names for a connection and refuses those with an address that may not be reached. The
 * check stands here because a name may resolve differently from one moment to the next.
 */
export function guardedLookup(mayReach: (address: string) => boolean): LookupFunction {
  return (hostname, options, callback) => {
    resolve(hostname, { ...options, all: true }, (error, addresses) => {
      const [first] = addresses ?? [];
      if (error || !first) return callback(error ?? new Error(`No address: ${hostname}`), []);
      if (!addresses.every(({ address }) => mayReach(address))) {
        return callback(new Error(`Not a public address: ${hostname}`), []);
      }
      return options.all ? callback(null, addresses) : callback(null, first.address, first.family);
    });
  };
}
