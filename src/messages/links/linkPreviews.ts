import { parseAddress } from "../../core/addresses";
import { apiClient } from "../../core/api/apiClient";
import type { LinkPreview } from "../../core/records";
import { isLikelyMediaUrl } from "./mediaLinks";
import { stripTrailingPunctuation, toWebAddress } from "./webAddress";

/** How long an answer counts, from the moment of asking. */
const CACHE_TTL_MS = 600_000;
const ERROR_TTL_MS = 60_000;

/** A site may never answer, and browsers let a page ask for six things at a time. */
const MOST_AT_ONCE = 2;
const PATIENCE_MS = 8000;

const URL_REGEX = /https?:\/\/[^\s<>"']+/i;

/** For the life of the page: the same link often stands in many messages. */
const cache = new Map<string, { value: LinkPreview | null; expiresAt: number }>();
const inflight = new Map<string, Promise<LinkPreview | null>>();
let underWay = 0;
const waiting: (() => void)[] = [];

/** What the service found behind a link; null when that is nothing to show. Never fails. */
export async function getLinkPreview(url: unknown): Promise<LinkPreview | null> {
  const address = normalizeUrl(url);
  if (!address) {
    return null;
  }
  if (isKnown(address)) {
    return cache.get(address)?.value ?? null;
  }
  let request = inflight.get(address);
  if (!request) {
    request = inTurn(() => askFor(address));
    inflight.set(address, request);
  }
  return request;
}

/** The answer that `getLinkPreview` would give without asking the service. */
export function knownLinkPreview(url: string): LinkPreview | null {
  const address = normalizeUrl(url);
  return address && isKnown(address) ? (cache.get(address)?.value ?? null) : null;
}

function isKnown(address: string): boolean {
  return (cache.get(address)?.expiresAt ?? 0) > Date.now();
}

async function inTurn<T>(ask: () => Promise<T>): Promise<T> {
  if (underWay < MOST_AT_ONCE) underWay += 1;
  else await new Promise<void>((begin) => void waiting.push(begin));
  const answer = await ask();
  // The latest first: the reader has scrolled to it.
  const next = waiting.pop();
  if (next) next();
  else underWay -= 1;
  return answer;
}

/** Never fails. */
async function askFor(address: string): Promise<LinkPreview | null> {
  const askedAt = Date.now();
  let value: LinkPreview | null = null;
  let lifetime = CACHE_TTL_MS;
  try {
    const { data } = await apiClient.get<LinkPreview | null>("/messages/link-preview", {
      params: { url: address },
      timeout: PATIENCE_MS,
    });
    value = data?.title || data?.description || data?.image ? data : null;
  } catch {
    // Whatever went wrong, the link stands in the message anyway.
    lifetime = ERROR_TTL_MS;
  }
  cache.set(address, { value, expiresAt: askedAt + lifetime });
  inflight.delete(address);
  return value;
}

/** One spelling for each page, so that it is asked for once; null for what isn't on the web. */
export function normalizeUrl(value: unknown): string | null {
  const address = typeof value === "string" ? parseAddress(value.trim()) : null;
  if (!address || !["http:", "https:"].includes(address.protocol)) {
    return null;
  }
  address.hash = "";
  return address.href;
}

function extractFirstHttpUrl(text: string | null | undefined): string | null {
  const match = URL_REGEX.exec(text ?? "");
  return match && stripTrailingPunctuation(match[0]);
}

/** The link of a text that gets a card: the first one, unless it leads to a picture or a video. */
export function previewTargetOf(text: string | null | undefined): string | null {
  const url = extractFirstHttpUrl(text);
  return url && toWebAddress(url) && !isLikelyMediaUrl(url) ? url : null;
}
