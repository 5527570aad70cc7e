/*
 * Checks how the service takes request bodies that come slowly, in crumbs, too long or too many at
 * once. Several tests use `begin`, which leaves requests one letter short over plain connections;
 * the test then changes something, such as blocking a user, and sends the last letters to see what
 * the answer has become. One test hands `piecesOf` a stream of its own instead.
 */
import { once } from "node:events";
import { connect } from "node:net";
import { Readable } from "node:stream";
import type { Context } from "hono";
import { expect, test, vi } from "vitest";
import { aPicture, PATIENCE_MS, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";
import { piecesOf } from "./bodies";
import { HOUR_MS } from "./time";

const running = sharedTestService();

/** Sends all of a request but its last letter; the result sends that as well and gives the answer's first line. */
async function begin(client: Client, path: string, body: string): Promise<() => Promise<string>> {
  // A plain socket lets the test decide when the last letter goes out.
  const socket = connect(Number(new URL(running.origin).port), "127.0.0.1");
  await once(socket, "connect");
  const cookie = [...client.cookies].map(([name, value]) => `${name}=${value}`).join("; ");
  const head = [
    `POST /api${path} HTTP/1.1`,
    "Host: velmora",
    `Cookie: ${cookie}`,
    `X-CSRF-Token: ${client.cookies.get("csrf_token")}`,
    "Content-Type: multipart/form-data; boundary=part",
    `Content-Length: ${body.length}`,
  ];
  // In latin1 each letter is one byte, so that `Content-Length` agrees with `body.length`; as
  // UTF-8 the "\x89" of the picture would take two.
  socket.write(`${head.join("\r\n")}\r\n\r\n${body.slice(0, -1)}`, "latin1");
  // Listens before the last letter is sent, so that an answer that comes early isn't lost.
  const answered = once(socket, "data") as Promise<[Buffer]>;
  return async () => {
    socket.write(body.slice(-1));
    const [answer] = await answered;
    socket.destroy();
    return String(answer).split("\r\n")[0]!;
  };
}

test("nobody keeps his rights by sending slowly", async () => {
  const admin = await running.person("Ада", { staff: true });
  const [anna, boris] = await running.people("Анна", "Борис");
  const finish = await Promise.all(
    [anna, boris].map((client) => begin(client, "/guilds", '{"name":"Garden"}')),
  );
  // One more round shows that the service has taken them.
  await admin.get("/auth/me");
  // Both requests are under way by now, and only Boris loses his rights before his ends.
  await admin.patch(`/admin/users/${boris.id}/block`, { blocked: true, permanent: true });
  expect(await Promise.all(finish.map((end) => end()))).toEqual([
    "HTTP/1.1 200 OK",
    "HTTP/1.1 403 Forbidden",
  ]);
});

test("a long upload outlives the cookies it came with, but not the session", async () => {
  // Only the date is faked: sockets and timers must go on working.
  vi.useFakeTimers({ toFake: ["Date"] });
  const [anna, boris] = await running.people("Анна", "Борис");
  const form = [
    "--part",
    'Content-Disposition: form-data; name="file"; filename="a.png"',
    "",
    "\x89PNG",
    "--part--",
  ].join("\r\n");
  const finish = await Promise.all(
    [anna, boris].map((client) => begin(client, "/users/me/avatar", form)),
  );
  await anna.post("/auth/refresh");
  await anna.get("/auth/me");
  await boris.post("/auth/logout");
  // An hour passes with both uploads one letter short. Anna's session goes on, while Boris has
  // ended his.
  vi.setSystemTime(Date.now() + HOUR_MS);
  expect(await Promise.all(finish.map((end) => end()))).toEqual([
    "HTTP/1.1 200 OK",
    "HTTP/1.1 401 Unauthorized",
  ]);
  vi.useRealTimers();
});

test("only the pictures in a request may be long, and not what is between", async () => {
  const anna = await running.person("Анна");
  for (const part of ["{},", '"data:image/png;base64,",']) {
    // Both bodies have 3,000,000 characters in the list: 1,000,000 times "{}," or 120,000 times
    // the 25 of the picture. The 0 stands behind the last comma, so that the JSON is valid.
    const body = `{"name":"Сад","x":[${part.repeat(3_000_000 / part.length)}0]}`;
    const answer = await anna.fetch("/api/guilds", { method: "POST", body });
    expect(answer.status).toBe(413);
  }
  expect(await anna.get("/guilds")).toEqual([]);
});

test("nobody fills the memory with files, and the others' still get through", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  // Five is as many as `readLarge` lets one user have, and each keeps its place until its last
  // letter comes.
  const coming = await Promise.all(
    Array.from({ length: 5 }, () => begin(anna, "/users/me/avatar", "no form")),
  );
  const upload = (client: Client) => client.upload("/users/me/avatar", aPicture());
  const refused = () => expect(upload(anna)).rejects.toMatchObject({ status: 409 });
  // Tried again until it holds, as `begin` returns once the bytes are written, perhaps before the
  // service has counted all five.
  await vi.waitFor(refused, PATIENCE_MS);
  await upload(boris);
  // These carry no form, but whatever the answer, `readLarge` gives the place back in its
  // `finally`.
  await Promise.all(coming.map((finish) => finish()));
  await upload(anna);
});

test("what is sent byte by byte is taken in large pieces", async () => {
  const bytes = Readable.from(Array.from({ length: 100_000 }, () => Buffer.from("x")));
  // `piecesOf` sets a timeout on the request, which a plain `Readable` has no method for.
  const incoming = Object.assign(bytes, { setTimeout() {} });
  // Without a declared length nothing is refused beforehand, and the bytes are counted as they
  // come.
  const context = { env: { incoming }, req: { header: () => undefined } } as unknown as Context;
  const lengths: number[] = [];
  for await (const piece of piecesOf(context, 100_000)) lengths.push(piece.length);
  // One full piece of 64 * 1024 bytes, then the remaining 100,000 - 65,536.
  expect(lengths).toEqual([65_536, 34_464]);
});

test("whoever is refused on the way of a long upload still hears why", async () => {
  const socket = connect(Number(new URL(running.origin).port), "127.0.0.1");
  await once(socket, "connect");
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const head = "POST /api/users/me/avatar HTTP/1.1\r\nHost: velmora\r\nContent-Length: 4\r\n\r\n";
  // Two of the four promised bytes: the answer has to come before the body is complete.
  socket.write(`${head}ab`);
  await once(socket, "data");
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  // The connection stands: the rest is taken, and the next request answered.
  socket.write("cdGET /api/auth/me HTTP/1.1\r\nHost: velmora\r\n\r\n");
  const [answer] = (await once(socket, "data")) as [Buffer];
  // The second request carries no cookies, hence the 401. Had the connection been closed, no
  // answer would come.
  expect(String(answer)).toContain("401 Unauthorized");
  socket.destroy();
});
