/*
 * Gives signed-in users a card for a link: it fetches the page, follows its redirects and picks
 * title, description, picture and site name from its tags. Each hop goes through `request`, which
 * checks the address before anything is read. The body is then cut to a limit, decoded in its own
 * charset and searched by regular expressions. Whatever fails on the way ends as the same empty
 * preview.
 */
import { get as getPlain, type IncomingMessage } from "node:http";
import { get as getSecure } from "node:https";
import { isIP } from "node:net";
import { decodeHTML } from "entities";
import type { LinkPreview } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { guardedLookup, isPublicAddress } from "./publicAddress";

const TIME_LIMIT_MS = 5000;
const LONGEST_PAGE = 512 * 1024;
/**
 * Six requests at most: the first and one for each redirect.
 */
const MOST_REDIRECTS = 5;
/** Browsers ask no site for more, and taking apart a hundred times as much holds the service for seconds. */
const LONGEST_ADDRESS = 2000;
/** Where a page names its own signs it does so at its very beginning. */
const HEAD_BYTES = 2048;
/**
 * One object shared by all failed previews, so nobody may change it.
 */
const NOTHING: LinkPreview = {
  url: "",
  sourceUrl: "",
  title: "",
  description: "",
  image: "",
  siteName: "",
};

export const linkPreviews = {
  endpoints({ signedIn }: Api): void {
    signedIn.get("/messages/link-preview", ({ service, query }) =>
      // A page that can't be read is no news for the user: the link just stays without a card.
      previewOfPage(service, query("url") ?? "").catch(() => NOTHING),
    );
  },
};

async function previewOfPage(service: Service, sourceUrl: string): Promise<LinkPreview> {
  const { previewAddresses } = service.settings;
  const mayReach = (address: string): boolean =>
    isPublicAddress(address) || previewAddresses.includes(address);
  // Made once, before the loop: the five seconds cover all hops and the reading of the body
  // together.
  const signal = AbortSignal.timeout(TIME_LIMIT_MS);
  let url = new URL(sourceUrl);
  for (let hop = 0; hop <= MOST_REDIRECTS; hop++) {
    const answer = await request(url, mayReach, signal);
    const { statusCode = 0, headers } = answer;
    // A redirect without a location falls through and counts as no page.
    if (statusCode >= 300 && statusCode < 400 && headers.location) {
      answer.destroy();
      // A relative location is resolved against the current address. The new one passes all checks
      // of `request` again.
      url = new URL(headers.location, url);
      continue;
    }
    const isPage = statusCode === 200 && /^text\/html\b/i.test(headers["content-type"] ?? "");
    if (!isPage) answer.destroy();
    return isPage ? describe(await readText(answer), url, sourceUrl) : NOTHING;
  }
  return NOTHING;
}

function request(
  url: URL,
  mayReach: (address: string) => boolean,
  signal: AbortSignal,
): Promise<IncomingMessage> {
  const get = { "http:": getPlain, "https:": getSecure }[url.protocol];
  // `URL` keeps the brackets of an IPv6 host, and `isIP` knows it only without them.
  const host = url.hostname.replace(/^\[|\]$/g, "");
  // For a literal address Node calls no `lookup`, so `guardedLookup` would never see it: it has to
  // be checked here. Protocols other than http and https have no `get`.
  if (!get || (isIP(host) && !mayReach(host))) {
    return Promise.reject(new Error(`Not to be read: ${url.href}`));
  }
  return new Promise((resolve, reject) => {
    const headers = { accept: "text/html", "user-agent": "Velmora link preview" };
    // Without a shared agent no open connection is used again, so a name is looked up through the
    // guard for each request.
    const options = { lookup: guardedLookup(mayReach), headers, signal, agent: false };
    get(url, options, resolve)
      .once("error", reject)
      // A site that switches to another protocol gives neither an answer nor an error.
      .once("close", () => reject(new Error(`No answer: ${url.href}`)));
  });
}

async function readText(answer: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of answer as AsyncIterable<Buffer>) {
    chunks.push(chunk);
    size += chunk.length;
    // Leaving the loop also destroys the stream, so the rest isn't downloaded. The page may exceed
    // the limit by part of a chunk.
    if (size > LONGEST_PAGE) break;
  }
  const page = Buffer.concat(chunks);
  return decoderFor(answer.headers["content-type"], page).decode(page);
}

function decoderFor(contentType = "", page: Buffer): TextDecoder {
  // Latin1 makes one letter of each byte, so the ASCII name of a charset can be found before the
  // charset is known.
  const head = page.subarray(0, HEAD_BYTES).toString("latin1");
  const named =
    /charset=["']?([\w-]+)/i.exec(contentType) ?? /<meta\b[^>]*charset=["']?([\w-]+)/i.exec(head);
  try {
    // The header wins over the meta tag; with neither, the label is undefined and means UTF-8.
    return new TextDecoder(named?.[1]);
  } catch {
    // Some name what nobody knows.
    return new TextDecoder();
  }
}

function describe(html: string, url: URL, sourceUrl: string): LinkPreview {
  const facts = new Map<string, string>();
  for (const { tag } of tagsNamed("meta", html)) {
    const key = attribute(tag, "property") ?? attribute(tag, "name");
    const content = attribute(tag, "content");
    // The first filled value of a key counts; an empty one doesn't block a later one.
    if (key && content && !facts.has(key.toLowerCase())) facts.set(key.toLowerCase(), content);
  }
  const [title] = tagsNamed("title", html);
  const fact = (...keys: string[]): string =>
    keys.map((key) => facts.get(key)).find((text) => text) ?? "";
  return {
    url: url.href,
    sourceUrl,
    title: fact("og:title", "twitter:title") || plain(title?.text ?? ""),
    description: fact("og:description", "twitter:description", "description"),
    image: pictureAddress(fact("og:image", "twitter:image"), url),
    siteName: fact("og:site_name"),
  };
}

/** Opening tags, each with the text behind it. The page is gone over once, whatever it holds. */
function* tagsNamed(name: string, html: string): Generator<{ tag: string; text: string }> {
  const opening = new RegExp(`<${name}\\b`, "gi");
  for (let start = opening.exec(html); start; start = opening.exec(html)) {
    const end = html.indexOf(">", start.index);
    // Without an end for this tag there is none for those behind it either. Searching on for each
    // would take quadratic time.
    if (end < 0) return;
    const next = html.indexOf("<", end);
    yield {
      tag: html.slice(start.index, end),
      text: html.slice(end + 1, next < 0 ? undefined : next),
    };
    opening.lastIndex = end;
  }
}

function attribute(tag: string, name: string): string | undefined {
  // The space before the name keeps `data-name` from passing for `name`. An absent attribute gives
  // undefined, an empty one "", so `??` in `describe` falls back only on absence.
  const value = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)'|([^\\s>]+))`, "i").exec(tag);
  return value ? plain(value[1] ?? value[2] ?? value[3] ?? "") : undefined;
}

function plain(text: string): string {
  // Entities come first, so that spaces written as entities are collapsed as well.
  return decodeHTML(text).replace(/\s+/g, " ").trim();
}

/** Clients show it as it comes, so only web addresses pass. */
function pictureAddress(text: string, page: URL): string {
  if (!text || text.length > LONGEST_ADDRESS || !URL.canParse(text, page)) return "";
  const address = new URL(text, page);
  return /^https?:$/.test(address.protocol) ? address.href : "";
}
