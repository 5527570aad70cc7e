/*
 * Stores files through the upload functions or the running service's requests, then fetches them
 * back over HTTP and compares status, headers and bytes. What is served depends on the ending kept
 * in the stored path, while a picture sent as a data URL is judged by its content. Large bodies
 * end in random bytes, so a byte that is lost, added or re-encoded on the way in or out shows up
 * in the comparison.
 */
import { randomBytes } from "node:crypto";
import { expect, test } from "vitest";
import type { Guild } from "../../src/core/records";
import { aGuild, aPicture } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { storeFile } from "./uploads";

const running = sharedTestService();

const read = (path: string, range?: string) =>
  fetch(running.origin + path, { headers: range ? { range } : {} });

// The type is looked up by the ending of the stored path, not by what the File claims. "no ending"
// is stored as .bin, which is not among the shown types, and so becomes a download.
test.each([
  ["song.mp3", "audio/mpeg", "inline"],
  ["clip.webm", "video/webm", "inline"],
  ["page.html", "application/octet-stream", "attachment"],
  ["picture.svg", "application/octet-stream", "attachment"],
  ["script.js", "application/octet-stream", "attachment"],
  ["no ending", "application/octet-stream", "attachment"],
])("%s is served as %s, %s", async (name, type, disposition) => {
  const { path } = await storeFile(running.service, new File(["content"], name));
  const { headers } = await read(`${path}?name=${encodeURIComponent("it's отчёт.txt")}`);
  expect(headers.get("content-type")).toBe(type);
  // encodeURIComponent leaves an apostrophe alone, but in this header it separates charset,
  // language and name, so it has to arrive as %27.
  expect(headers.get("content-disposition")).toBe(
    `${disposition}; filename*=UTF-8''it%27s%20${encodeURIComponent("отчёт.txt")}`,
  );
  expect(headers.get("x-content-type-options")).toBe("nosniff");
});

// Ten bytes have the positions 0 to 9: "-2" means the last two, 8 to 9, and an end of 100 is cut
// to 9. A start at 10 is past the end, hence 416 with only the total. An unknown unit is ignored
// and the whole file comes.
test.each([
  ["bytes=0-3", 206, "0123", "bytes 0-3/10"],
  ["bytes=7-", 206, "789", "bytes 7-9/10"],
  ["bytes=-2", 206, "89", "bytes 8-9/10"],
  ["bytes=8-100", 206, "89", "bytes 8-9/10"],
  ["bytes=10-", 416, "", "bytes */10"],
  ["lines=1-2", 200, "0123456789", null],
])("the range %s", async (range, status, text, contentRange) => {
  const { path } = await storeFile(running.service, new File(["0123456789"], "numbers.mp3"));
  const response = await read(path, range);
  expect([response.status, await response.text()]).toEqual([status, text]);
  expect(response.headers.get("content-range")).toBe(contentRange);
});

test("a shell's page may read a file, also one that it has shown before", async () => {
  const { path } = await storeFile(running.service, new File(["content"], "voice.webm"));
  const asked = { headers: { origin: "http://localhost" } };
  const { headers } = await fetch(`${running.origin}/api${path}`, asked);
  expect(headers.get("access-control-allow-origin")).toBe("http://localhost");
  // This request sends no origin, yet the answer must name it in Vary: it may be cached for a
  // year, and a copy without the allowing header would otherwise be reused for the shell's page.
  expect((await read(path)).headers.get("vary")).toBe("Origin");
});

test("what a file is called and said to be is no longer than a name", async () => {
  const anna = await running.person("Анна");
  const long = "a".repeat(256);
  for (const [name, type] of [
    [long, "image/png"],
    ["a.png", long],
  ]) {
    const file = new File([await aPicture().arrayBuffer()], name!, { type });
    await expect(anna.upload("/users/me/avatar", file)).rejects.toMatchObject({ status: 400 });
  }
});

test("only stored files can be reached", async () => {
  // fetch itself resolves the plain "..", so only the encoded one gets to the uploads route, where
  // nameOf turns it into "none".
  for (const path of ["/uploads/../world.json", "/uploads/..%2Fworld.json", "/uploads/none"]) {
    expect((await read(path)).status).toBe(404);
  }
});

test("pictures may come as data URLs or as the path they already have", async () => {
  const anna = await running.person("Анна");
  const found = (image: string, description = "") =>
    anna.post<Guild>("/guilds", { name: "Сад", description, image });
  // Latin1 keeps \x89 a single byte; as UTF-8 it would become two, and the signature would not be
  // recognised.
  const bytes = Buffer.concat([Buffer.from("\x89PNG", "latin1"), randomBytes(300_001)]);
  const url = `data:image/png;base64,${bytes.toString("base64")}`;
  const quoting = `Пишите "${url.slice(0, 30)}", а не ";base64,"`;
  const { image, description } = await found(url, quoting);
  expect(description).toBe(quoting);
  const stored = await anna.fetch(image!);
  expect(Buffer.from(await stored.arrayBuffer()).equals(bytes)).toBe(true);
  expect(await found(image!)).toMatchObject({ image });
  for (const text of ["data:image/png;base64,aGVsbG8=", "/uploads/x.png", "https://example.com/"]) {
    await expect(found(text)).rejects.toMatchObject({ status: 400 });
  }
});

test("a file comes as it was, whatever it holds, with the fields around it", async () => {
  const anna = await running.person("Анна");
  const guild = await aGuild(anna);
  // Each repeat comes close to the delimiter "\r\n--parts" without completing it: "\r\n--part"
  // lacks just the last letter. A parser that drops or swallows such near matches changes the
  // bytes.
  const almostTheEnd = "\r\n--part\r\n--par\r\n\r\n--";
  const bytes = Buffer.concat([Buffer.from(almostTheEnd.repeat(20_000)), randomBytes(300_001)]);
  const file = `Content-Disposition: form-data; name="file"; filename="a %22б%22.bin"\r\n\r\n`;
  const field = `--parts\r\nContent-Disposition: form-data; name="x"\r\n\r\nда`;
  const body = new Blob([`${field}\r\n--parts\r\n${file}`, bytes, `\r\n${field}\r\n--parts--`]);
  // The body is written by hand because FormData would choose its own boundary, and the near
  // matches above only fit "parts".
  const answer = await anna.fetch(`/api/messages/attachments/${guild.mainChannelId}`, {
    method: "POST",
    headers: { "content-type": "multipart/form-data; boundary=parts" },
    body,
  });
  const sent = (await answer.json()) as { fileUrl: string };
  expect(sent).toMatchObject({ originalName: 'a "б".bin', fileSize: bytes.length });
  const stored = await anna.fetch(sent.fileUrl);
  expect(Buffer.from(await stored.arrayBuffer()).equals(bytes)).toBe(true);
});
