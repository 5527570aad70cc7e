import { parseAddress } from "../core/addresses";
import { resolveApiBaseUrl } from "../core/api/baseAddresses";

/**
 * Fetches a file that a message shows. It may lie on a machine that a message's author named: the
 * session's cookies travel to the service only.
 */
export async function fetchFile(address: string, signal?: AbortSignal): Promise<Response> {
  return fetch(address, {
    credentials: isServiceAddress(address) ? "include" : "omit",
    signal,
  });
}

function isServiceAddress(address: string): boolean {
  const { href, origin } = window.location;
  return parseAddress(address, href)?.origin === parseAddress(resolveApiBaseUrl(), origin)?.origin;
}
