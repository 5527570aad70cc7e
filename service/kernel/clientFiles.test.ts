/*
 * Builds a tiny client in a temporary folder, lets the service hand it out and compares the
 * answers. The secret lies one level above the client's folder, so that a path that climbs out
 * would find something.
 */
import { mkdtempSync } from "node:fs";
import { mkdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { request } from "node:http";
import { afterAll, beforeAll, expect, test } from "vitest";
import { sharedTestService } from "../aServiceForEachTest.testing";

const folder = mkdtempSync(join(tmpdir(), "velmora-"));
const clientDir = join(folder, "dist");
/**
 * The service gets the folder while it is still empty; `beforeAll` fills it before the first test
 * asks.
 */
const running = sharedTestService({ clientDir });
beforeAll(async () => {
  await mkdir(join(clientDir, "assets"), { recursive: true });
  await mkdir(join(clientDir, "worklets"));
  await writeFile(join(folder, "secret.txt"), "secret");
  await writeFile(join(clientDir, "index.html"), "page skeleton");
  await writeFile(join(clientDir, "assets", "main.js"), "script");
  await writeFile(join(clientDir, "worklets", "aec-processor"), "processor");
});
afterAll(() => rm(folder, { recursive: true }));

/** As it stands: `fetch` would tidy the path up. */
const read = (path: string) =>
  new Promise<string>((resolve, reject) => {
    request(running.origin, { path }, (response) => {
      // Status, type and text become one string, so that each row below checks all three.
      let text = `${response.statusCode} ${response.headers["content-type"]}: `;
      response.on("data", (chunk: Buffer) => (text += chunk.toString()));
      response.on("end", () => resolve(text));
    })
      .on("error", reject)
      .end();
  });

// An address without an ending gets the page skeleton, one with an ending a 404 if there is no
// such file. The dot in "?tab=a.b" doesn't count, as only the path is looked at.
test.each([
  ["/", "200 text/html; charset=utf-8: page skeleton"],
  ["/guilds/5?tab=a.b", "200 text/html; charset=utf-8: page skeleton"],
  ["/assets/main.js", "200 text/javascript; charset=utf-8: script"],
  ["/worklets/aec-processor", "200 text/javascript; charset=utf-8: processor"],
  ["/assets/gone.js", "404 text/plain; charset=UTF-8: Not found"],
  ["/../secret.txt", "404 text/plain; charset=UTF-8: Not found"],
  ["/%2e%2e%2fsecret.txt", "404 text/plain; charset=UTF-8: Not found"],
  ["/assets/%00.js", "404 text/plain; charset=UTF-8: Not found"],
  ["/api/nothing", '404 application/json: {"message":"Не найдено."}'],
])("%s is answered with %s", async (path, answer) => {
  expect(await read(path)).toBe(answer);
});

test("a part of a file is to be had, without which Safari plays no sound", async () => {
  const answer = await fetch(`${running.origin}/assets/main.js`, {
    headers: { range: "bytes=0-1" },
  });
  // Both ends of a range are included: 0-1 is cut as `slice(0, 2)`, the first two letters of
  // "script".
  expect([answer.status, await answer.text()]).toEqual([206, "sc"]);
});

// None of these is among the files written above, so they must come from elsewhere than the
// client's folder.
test.each([
  ["/terms/", "Условия использования"],
  ["/privacy/", "Политика конфиденциальности"],
  ["/downloads/desktop/latest.yml", "\npath: "],
  ["/downloads/android/latest.json", '"versionCode"'],
  ["/downloads/desktop/Setup.exe", "Приложения Velmora"],
])("the site has %s", async (path, text) => {
  expect(await (await fetch(running.origin + path)).text()).toContain(text);
});
