import { decodePercents, parseAddress } from "../addresses";
import { resolveApiBaseUrl } from "./baseAddresses";

/** Questions have no ending, and files may lie anywhere. */
const FILE = /\.\w+$|\/(?:uploads\/[^/]+|dm\/attachments\/\d+|stickers\/\d+\/file)$/i;

/**
 * Where a picture or sound is loaded from, whoever has named the address; "" where it leads to anything but a file
 * of the service's interface. Loading is asking in the reader's name: nobody else chooses what he asks there.
 */
export function fileAddress(address: string): string {
  const asked = parseAddress(address, window.location.href);
  if (!asked || asked.hostname !== parseAddress(resolveApiBaseUrl())?.hostname) return address;
  // The service reads it so, too.
  const path = decodePercents(asked.pathname);
  return /\/api(?:\/|$)/i.test(path) && !FILE.test(path) ? "" : address;
}
