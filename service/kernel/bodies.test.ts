import { once } from "node:events";
import { connect } from "node:net";
import { expect, test, vi } from "vitest";
import { aPicture, type Client } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

/** Sends all of a request but its last letter; the result sends that as well and gives the answer's first line. */
async function begin(client: Client, path: string, body: string): Promise<() => Promise<string>> {
  const socket = connect(Number(new URL(running.origin).port), "127.0.0.1");
  await once(socket, "connect");
  const cookie = [...client.cookies].map(([name, value]) => `${name}=${value}`).join("; ");
  const head = [
    `POST /api${path} HTTP/1.1`,
    "Host: velmora",
    `Cookie: ${cookie}`,
    `X-CSRF-Token: ${client.cookies.get("csrf_token")}`,
    `Content-Length: ${body.length}`,
  ];
  socket.write(`${head.join("\r\n")}\r\n\r\n${body.slice(0, -1)}`);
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
  await admin.patch(`/admin/users/${boris.id}/block`, { blocked: true, permanent: true });
  expect(await Promise.all(finish.map((end) => end()))).toEqual([
    "HTTP/1.1 200 OK",
    "HTTP/1.1 403 Forbidden",
  ]);
});

test("nobody fills the memory with files, and the others' still get through", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const coming = await Promise.all(
    Array.from({ length: 5 }, () => begin(anna, "/users/me/avatar", "no form")),
  );
  const upload = (client: Client) => client.upload("/users/me/avatar", aPicture());
  await vi.waitFor(() => expect(upload(anna)).rejects.toMatchObject({ status: 409 }));
  await upload(boris);
  await Promise.all(coming.map((finish) => finish()));
  await upload(anna);
});

test("whoever is refused on the way of a long upload still hears why", async () => {
  const socket = connect(Number(new URL(running.origin).port), "127.0.0.1");
  await once(socket, "connect");
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const head = "POST /api/users/me/avatar HTTP/1.1\r\nHost: velmora\r\nContent-Length: 4\r\n\r\n";
  socket.write(`${head}ab`);
  await once(socket, "data");
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  // The connection stands: the rest is taken, and the next request answered.
  socket.write("cdGET /api/auth/me HTTP/1.1\r\nHost: velmora\r\n\r\n");
  const [answer] = (await once(socket, "data")) as [Buffer];
  expect(String(answer)).toContain("401 Unauthorized");
  socket.destroy();
});
