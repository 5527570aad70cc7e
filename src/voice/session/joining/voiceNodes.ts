import { resolveApiBaseUrl, resolveSocketBaseUrl } from "../../../core/api/baseAddresses";
import { toText } from "../../../core/toText";
import { toPingUrl, trimTrailingSlash } from "./voiceNodeAddress";

/** One of the service's voice servers. */
export interface VoiceNode {
  nodeId: string;
  /** "unknown" when the service names none. */
  region: string;
  wsUrl: string | null;
  pingUrl: string | null;
}

interface RankedVoiceNode extends VoiceNode {
  /** Infinite when the node did not answer. */
  rttMs: number;
}

export interface VoiceJoinHints {
  /** The nearest node first. */
  preferredNodeIds: string[];
  nodes: RankedVoiceNode[];
}

const NODE_FETCH_TIMEOUT_MS = 2500;
const NODE_PING_TIMEOUT_MS = 1800;

/** Never fails: without a list the gateway's own address is the one node. */
export async function resolveVoiceJoinHints(): Promise<VoiceJoinHints> {
  const nodes = await Promise.all(
    (await fetchVoiceNodes()).map(async (node) => ({
      ...node,
      rttMs: await probeNode(node.pingUrl),
    })),
  );
  nodes.sort(
    (left, right) => score(left) - score(right) || left.nodeId.localeCompare(right.nodeId),
  );
  return { preferredNodeIds: nodes.map((node) => node.nodeId), nodes };
}

export async function fetchVoiceNodes(): Promise<VoiceNode[]> {
  try {
    const reply = await fetchJsonWithTimeout(
      `${trimTrailingSlash(resolveApiBaseUrl())}/voice/nodes`,
      NODE_FETCH_TIMEOUT_MS,
    );
    const list = (reply as { nodes?: unknown } | null)?.nodes;
    const nodes = (Array.isArray(list) ? list : [])
      .map(toNodeRecord)
      .filter((node) => node !== null);
    return nodes.length > 0 ? nodes : [getDefaultNodeFallback()];
  } catch {
    // Offline, refused, late or unreadable: the join must go on all the same.
    return [getDefaultNodeFallback()];
  }
}

/** The round trip in milliseconds. */
export async function probeNode(pingUrl: string | null): Promise<number> {
  if (!pingUrl) {
    return Infinity;
  }
  const startedAt = performance.now();
  try {
    const { ok } = await fetch(pingUrl, {
      mode: "cors",
      credentials: "omit",
      cache: "no-store",
      signal: AbortSignal.timeout(NODE_PING_TIMEOUT_MS),
    });
    return ok ? Math.max(1, performance.now() - startedAt) : Infinity;
  } catch {
    return Infinity;
  }
}

export function toNodeRecord(raw: unknown): VoiceNode | null {
  const fields = (raw ?? {}) as Record<keyof VoiceNode, unknown>;
  const nodeId = toText(fields.nodeId).trim().toLowerCase();
  const wsUrl = trimTrailingSlash(fields.wsUrl) || null;
  return nodeId
    ? {
        nodeId,
        region: toText(fields.region).trim().toLowerCase() || "unknown",
        wsUrl,
        pingUrl: trimTrailingSlash(fields.pingUrl) || toPingUrl(wsUrl) || null,
      }
    : null;
}

function getDefaultNodeFallback(): VoiceNode {
  const base = trimTrailingSlash(resolveSocketBaseUrl());
  return {
    nodeId: "voice-default",
    region: "unknown",
    wsUrl: base || null,
    pingUrl: toPingUrl(base) || null,
  };
}

/** One limit for the whole exchange, the body included. */
async function fetchJsonWithTimeout(url: string, timeoutMs: number): Promise<unknown> {
  const response = await fetch(url, {
    credentials: "include",
    cache: "no-store",
    signal: AbortSignal.timeout(timeoutMs),
  });
  if (!response.ok) {
    throw new Error(`HTTP ${response.status}`);
  }
  return response.json();
}

/** Infinities can't be subtracted from each other. */
function score({ rttMs }: RankedVoiceNode): number {
  return Number.isFinite(rttMs) ? rttMs : Number.MAX_SAFE_INTEGER;
}
