/*
 * Asks the service for previews as a signed-in client, while two servers on this machine play the
 * sites. One server picks its answer by path: a plain page, redirects, an old encoding, a flood of
 * unclosed tags or a switch of protocol. The other holds a title that must never come back.
 * Whatever can't be read shows as an empty title and not as an error. The last tests check
 * addresses and name lookup directly, without the service.
 */
import { createServer, type RequestListener, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { LinkPreview } from "../../src/core/records";
import type { Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { processorTime } from "../processorTime.testing";
import { guardedLookup, isPublicAddress } from "./publicAddress";

/**
 * Deliberately untidy: entities in the texts, attributes in either order, and double, single or no
 * quotes. It has no og:title, so the title element must serve, and its og:description has to win
 * over the plain description.
 */
const PAGE = `<html><head><title>Заголовок &amp; хвост</title>
<meta content="О&#32;саде" property='og:description'><meta name=description content=другое>
<meta property="og:image" content="/вид.png"><meta property="og:site_name" content="Сад">`;

const running = sharedTestService({ previewAddresses: ["127.0.0.1"] });
let client: Client;
let site: Server;
let insider: Server;

/** All of 127.0.0.0/8 is this machine: the first address stands for the web, the second is forbidden. */
beforeAll(async () => {
  client = await running.person("Анна");
  insider = await listen("127.0.0.2", (_, response) => {
    response.setHeader("content-type", "text/html").end("<title>Секрет</title>");
  });
  site = await listen("127.0.0.1", ({ url }, response) => {
    // One target is relative and has to be resolved against the page that redirects; the other
    // leads to the forbidden server.
    const targets: Record<string, string> = { "/moved": "/page", "/inside": addressOf(insider) };
    const target = targets[url ?? ""];
    if (url === "/switching") {
      // Written straight to the socket, because the answer must be a bare 101 with no page behind
      // it.
      response.socket!.end(
        "HTTP/1.1 101 Switching Protocols\r\nupgrade: x\r\nconnection: upgrade\r\n\r\n",
      );
      return;
    }
    const [, tag] = /^\/many\/(\w+)$/.exec(url ?? "") ?? [];
    if (url === "/old") {
      // The bytes pass through a latin1 string and leave by `end(page, "latin1")`, so they arrive
      // unchanged. The header names no charset, which leaves only the meta tag to tell it.
      const title = Buffer.from([0xd1, 0xe0, 0xe4]).toString("latin1");
      const page = `<meta charset="windows-1251"><title>${title} &mdash; &laquo;X&raquo;</title>
        <meta property="og:image" content="https://${"\u00fb".repeat(400_000)}">`;
      // No tag here is ever closed. A reader that looked for the end of each one anew would go
      // over the page a hundred thousand times.
      response.setHeader("content-type", "text/html").end(page, "latin1");
    } else if (tag) response.setHeader("content-type", "text/html").end(`<${tag}`.repeat(100_000));
    else if (target) response.writeHead(302, { location: target }).end();
    else response.setHeader("content-type", "text/html; charset=utf-8").end(PAGE);
  });
});
afterAll(() => {
  site.close();
  insider.close();
});

async function listen(host: string, answer: RequestListener): Promise<Server> {
  const server = createServer(answer);
  // With port 0 the system picks a free one, which `addressOf` reads later.
  await new Promise<void>((resolve) => void server.listen(0, host, resolve));
  return server;
}

function addressOf(server: Server): string {
  const { address, port } = server.address() as AddressInfo;
  return `http://${address}:${port}`;
}

function preview(url: string): Promise<LinkPreview> {
  return client.get(`/messages/link-preview?url=${encodeURIComponent(url)}`);
}

test("a page is described by its own facts, behind a redirect too", async () => {
  const sourceUrl = `${addressOf(site)}/moved`;
  // `url` is where the redirect ended and `sourceUrl` what was asked; the picture is resolved
  // against the former.
  expect(await preview(sourceUrl)).toEqual({
    url: `${addressOf(site)}/page`,
    sourceUrl,
    title: "Заголовок & хвост",
    description: "О саде",
    image: `${addressOf(site)}/%D0%B2%D0%B8%D0%B4.png`,
    siteName: "Сад",
  });
});

test("a page is read in the signs that it names, and an endless address in it left alone", async () => {
  const start = processorTime();
  expect(await preview(`${addressOf(site)}/old`)).toMatchObject({ title: "Сад — «X»", image: "" });
  expect(processorTime() - start).toBeLessThan(2000);
});

test.each(["meta", "title"])("a page full of <%s takes no time", async (tag) => {
  const start = processorTime();
  expect(await preview(`${addressOf(site)}/many/${tag}`)).toMatchObject({ title: "" });
  expect(processorTime() - start).toBeLessThan(2000);
});

test("a site that wants to talk in another way is left alone", async () => {
  expect(await preview(`${addressOf(site)}/switching`)).toMatchObject({ title: "" });
});

test("nothing inside the service's own network is read", async () => {
  const port = new URL(addressOf(insider)).port;
  const addresses = [
    addressOf(insider),
    `${addressOf(site)}/inside`,
    `http://2130706434:${port}`,
    `http://[::1]:${port}`,
    `http://[::ffff:127.0.0.2]:${port}`,
    "file:///etc/hosts",
    "нет",
  ];
  for (const address of addresses) expect(await preview(address)).toMatchObject({ title: "" });
});

test.each([
  ["93.184.216.34", true],
  ["2606:4700::1111", true],
  ["10.1.2.3", false],
  ["172.31.0.1", false],
  ["169.254.169.254", false],
  ["::1", false],
  ["fe80::1", false],
  ["fd00::1", false],
  ["::ffff:10.0.0.1", false],
  ["2002:0a00:0001::", false],
])("%s is public: %s", (address, isPublic) => {
  expect(isPublicAddress(address)).toBe(isPublic);
});

test("a name is refused by what it resolves to", async () => {
  // An error is handed over as a value too, so both outcomes can be compared. Without `all` in the
  // options the callback gets a single address.
  const resolve = (mayReach: (address: string) => boolean) =>
    new Promise<unknown>((done) =>
      guardedLookup(mayReach)("localhost", {}, (error, address) => done(error ?? address)),
    );
  expect(await resolve(isPublicAddress)).toBeInstanceOf(Error);
  expect(await resolve(() => true)).toMatch(/^(127\.0\.0\.1|::1)$/);
});
