/*
 * Turns a socket address into a short label for display. The address is normalised and matched
 * against the known nodes, then a code and a number are worked out separately from the node's id,
 * its region and the host name. An address that matches no node still gets a label from its host
 * alone.
 */
import { DEFAULT_APP_ORIGIN } from "../../../core/api/baseAddresses";
import { normalizeSocketBaseUrl } from "./voiceNodeAddress";
import type { VoiceNode } from "./voiceNodes";

interface NodeNames {
  nodeId?: string;
  region?: string;
  hostname?: string;
}

/** A short name of the voice server in use, such as "MSK #2"; null without an address. */
export function resolveVoiceServerLabel({
  socketUrl,
  nodes = [],
}: {
  socketUrl: string | null | undefined;
  nodes?: readonly VoiceNode[];
}): string | null {
  const base = normalizeSocketBaseUrl(socketUrl);
  if (base === "") {
    return null;
  }
  // The URL constructor throws on text that is no URL; such an address goes on with an empty host
  // name.
  const hostname = URL.canParse(base) ? new URL(base).hostname : "";
  const node = nodes.find(({ wsUrl }) => normalizeSocketBaseUrl(wsUrl) === base);
  return formatVoiceServerLabel({ nodeId: node?.nodeId, region: node?.region, hostname });
}

function formatVoiceServerLabel(names: NodeNames): string {
  const code = resolveServerCode(names);
  // These two codes carry a number even when none is found; other codes then stand alone.
  const number = resolveNodeNumber(names) ?? (code === "MSK" || code === "NSK" ? "1" : null);
  return number ? `${code} #${number}` : code;
}

/**
 * The order decides: an id with "msk" wins over a region of "novosibirsk". Otherwise the region's
 * first three letters or digits serve, so "eu-central" becomes EUC, and an empty region becomes
 * VOICE.
 */
function resolveServerCode({ nodeId = "", region = "", hostname = "" }: NodeNames): string {
  const [id, area, host] = [nodeId, region, hostname].map((name) => name.toLowerCase()) as [
    string,
    string,
    string,
  ];
  if (id.includes("msk") || area.includes("moscow") || host.includes("msk")) {
    return "MSK";
  }
  if (
    id.includes("nsk") ||
    area.includes("novosibirsk") ||
    host.includes("nsk") ||
    isServiceHost(host)
  ) {
    return "NSK";
  }
  return (
    area
      .replace(/[^a-z0-9]/g, "")
      .slice(0, 3)
      .toUpperCase() || "VOICE"
  );
}

function resolveNodeNumber({ nodeId = "", hostname = "" }: NodeNames): string | null {
  // The id must end in its number, but in the host name the first run of digits anywhere will do.
  return extractTrailingNumber(nodeId) ?? positive(/\d+/.exec(hostname)?.[0]);
}

/** "node-07" is number 7; "node7" is a name. */
export function extractTrailingNumber(text: string): string | null {
  return positive(/(?:^|[-_])(\d+)$/.exec(text)?.[1]);
}

function positive(digits: string | undefined): string | null {
  // Missing digits count as 0 and so give null, as does a run too long for a finite number. "07"
  // becomes "7".
  const number = Number(digits ?? 0);
  return Number.isFinite(number) && number > 0 ? String(number) : null;
}

function isServiceHost(host: string): boolean {
  const service = new URL(DEFAULT_APP_ORIGIN).hostname.toLowerCase();
  return [service, `www.${service}`, `app.${service}`].includes(host);
}
