// @vitest-environment node
import { createServer } from "node:http";
import type { Server } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { Server as GatewayServer } from "socket.io";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { MockInstance } from "vitest";

/** A small service: answers the refresh as told and remembers what it was asked. */
const service = {
  refreshStatus: 204,
  refreshBody: "",
  refreshes: 0,
  /** Holds the answers to refreshes back until it is called. */
  release: null as (() => void) | null,
  handshakes: [] as unknown[],
  refusal: null as string | null,
  received: [] as string[],
};
let http: Server;
let origin: string;
/** What the browser tells of the line. */
let page: EventTarget;
let gateway: GatewayServer;
/**
 * Both modules keep state in module variables, and `socket.ts` reads its address on loading, so
 * every test imports them anew instead of at the top.
 */
let client: typeof import("./socket") & typeof import("./refreshAuth");
let info: MockInstance<typeof console.info>;
const unauthorized = vi.fn<() => void>();

/** Real connections: a busy machine may take its time. */
const arrives = (check: () => void) => vi.waitFor(check, 10_000);

// The order counts: the port is known only once the server listens, and addresses, cookie and
// window must be stubbed before the modules under test are imported.
beforeEach(async () => {
  Object.assign(service, {
    refreshStatus: 204,
    refreshBody: "",
    refreshes: 0,
    release: null,
    handshakes: [],
    refusal: null,
    received: [],
  });
  unauthorized.mockReset();
  http = createServer((request, response) => {
    if (request.url !== "/api/auth/refresh") return;
    service.refreshes += 1;
    const answer = () =>
      response
        .writeHead(service.refreshStatus, { "Content-Type": "text/html" })
        .end(service.refreshBody);
    // A test holds refreshes back by setting `release` to an empty function. The request then puts
    // its real answer there, so a later `service.release()` answers the one that came last.
    if (service.release) service.release = answer;
    else answer();
  });
  gateway = new GatewayServer(http, { transports: ["websocket"] });
  // Runs before a connection is accepted, so refused handshakes are recorded too. The client gets
  // the error's message in "connect_error".
  gateway.use((connection, next) => {
    service.handshakes.push(connection.handshake.auth);
    next(service.refusal ? new Error(service.refusal) : undefined);
  });
  gateway.on("connection", (connection) => {
    connection.onAny((event: string) => service.received.push(event));
  });
  await new Promise<void>((listening) => http.listen(0, "127.0.0.1", listening));
  origin = `http://127.0.0.1:${(http.address() as AddressInfo).port}`;
  vi.stubEnv("VITE_API_BASE", origin);
  vi.stubEnv("VITE_SOCKET_BASE", origin);
  setToken("first");
  // Node has no window, and `newConnection` listens for "offline" there; a bare event target is
  // enough for it.
  page = new EventTarget();
  vi.stubGlobal("window", page);
  info = vi.spyOn(console, "info").mockReturnValue();
  vi.spyOn(console, "warn").mockReturnValue();
  vi.spyOn(console, "error").mockReturnValue();
  // Otherwise a successful refresh of one test would spare the next test its own for 30 seconds.
  vi.resetModules();
  client = { ...(await import("./socket")), ...(await import("./refreshAuth")) };
  client.registerUnauthorizedHandler(unauthorized);
});

// Disconnecting comes first: it also clears the retry timer, which could otherwise start a
// connection to a gateway that has closed.
afterEach(async () => {
  client.disconnectSocket();
  vi.useRealTimers();
  vi.unstubAllEnvs();
  await gateway.close();
});

/**
 * The token is looked up at each handshake, so a call in the middle of a test changes what the
 * next one sends.
 */
function setToken(token: string): void {
  vi.stubGlobal("document", { cookie: `csrf_token=${token}` });
}

function eventLog(tag: string): string[] {
  return info.mock.calls.map(([text]) => String(text)).filter((text) => text.includes(`[${tag}]`));
}

const connected = () => arrives(() => expect(client.socket.connected).toBe(true));

// The second start still finds the socket inactive, so it logs as well, but it shares the refresh
// under way. The third finds it active and returns before logging: two log entries, one refresh,
// one handshake.
test("two starts make one refresh and one connection", async () => {
  client.connectSocket();
  client.connectSocket();
  await connected();
  client.connectSocket();
  expect(service.refreshes).toBe(1);
  expect(service.handshakes).toEqual([{ csrf: "first" }]);
  expect(eventLog("CONNECT")).toHaveLength(2);
});

test("a renewal that isn't answered keeps the gateway off for five seconds", async () => {
  // Only `setTimeout` is faked, to step through the 5000 ms that `connectAfterRefresh` waits at
  // most: at 4999 nothing has begun, and one more lets it go on without the answer.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  service.release = () => {};
  client.connectSocket();
  vi.advanceTimersByTime(4999);
  expect(client.socket.active).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  vi.useRealTimers();
  await connected();
  service.release();
});

test("a reconnection sends the token of its own time", async () => {
  client.connectSocket();
  await connected();
  setToken("second");
  // Closes the transport beneath the socket, after which the client library reconnects by itself,
  // without `connectSocket` and its refresh.
  gateway.sockets.sockets.forEach((connection) => connection.conn.close());
  await arrives(() => expect(service.handshakes).toHaveLength(2));
  expect(service.handshakes[1]).toEqual({ csrf: "second" });
});

test("every connection of a page notices that there is no line", async () => {
  const { newConnection } = await import("./newConnection");
  // `forceNew` gives each its own underlying connection, so that three of them stand side by side.
  const others = [1, 2].map(() => newConnection(origin, { forceNew: true }));
  const all = [client.socket, ...others];
  client.connectSocket();
  for (const other of others) other.connect();
  const standing = () => all.filter((connection) => connection.connected).length;
  await arrives(() => expect(standing()).toBe(3));
  page.dispatchEvent(new Event("offline"));
  // Checked without waiting: the "offline" listeners close the connections during the dispatch
  // itself.
  expect(standing()).toBe(0);
  await arrives(() => expect(standing()).toBe(3));
  // The cleanup after each test ends only `client.socket`.
  for (const other of others) other.disconnect();
});

test("a connection over which the machine has slept doesn't stand", async () => {
  // With only the date faked, the library's timers run on as usual while the clock jumps an hour,
  // as after a sleep. The expired ping alone must show that the line is dead.
  vi.useFakeTimers({ toFake: ["Date"] });
  client.connectSocket();
  await connected();
  vi.setSystemTime(Date.now() + 3_600_000);
  expect(client.socket.connected).toBe(false);
  await connected();
  expect(service.handshakes).toHaveLength(2);
});

test("nothing connects after a sign-out, and nothing said before it is sent after it", async () => {
  service.release = () => {};
  client.connectSocket();
  await arrives(() => expect(service.refreshes).toBe(1));
  client.socket.emit("said.by.the.first");
  client.disconnectSocket();
  // The held answer reads the status when it is released, so the refresh of the first user is
  // refused only after the sign-out.
  service.refreshStatus = 401;
  service.release();
  // The warning shows that the refusal has been dealt with; before it, the two checks below would
  // prove nothing.
  await arrives(() => expect(console.warn).toHaveBeenCalled());
  expect(client.socket.active).toBe(false);
  expect(unauthorized, "the refusal concerns the user who left").not.toHaveBeenCalled();

  service.release = null;
  service.refreshStatus = 204;
  client.connectSocket();
  await connected();
  client.socket.emit("said.by.the.second");
  await arrives(() => expect(service.received).toEqual(["said.by.the.second"]));
});

test("what somebody says last is heard by a service that is busy", async () => {
  const lines: Socket[] = [];
  // Must be registered before the client connects, to catch the raw lines whose reading is paused
  // below.
  http.on("connection", (line) => void lines.push(line));
  const heard = vi.fn<() => void>();
  gateway.on("connection", (connection) => void connection.on("voice.leave", heard));
  client.connectSocket();
  await connected();
  for (const line of lines) line.pause();
  client.socket.emit("voice.leave");
  client.disconnectSocket();
  // Leaves time for both the event and the close to reach the paused lines, so that the service
  // finds them together.
  await new Promise((later) => setTimeout(later, 50));
  for (const line of lines) line.resume();
  await arrives(() => expect(heard).toHaveBeenCalledTimes(1));
});

test("a renewal for the user of before ends with the next sign-in, which its answer would end", async () => {
  const { endSignInSignal } = await import("../api/signInSignal");
  service.release = () => {};
  const renewal = client.refreshAuth();
  await arrives(() => expect(service.refreshes).toBe(1));
  endSignInSignal();
  // An aborted request is no `RefreshError` and has no status, so the handler isn't called.
  await expect(renewal).rejects.toThrow("aborted");
  expect(unauthorized).not.toHaveBeenCalled();
});

test("only a refusal of the session keeps the gateway off", async () => {
  // A 401 that carries a web page comes from something in between, not from the service: the body
  // is looked at before the status.
  service.refreshStatus = 401;
  service.refreshBody = "<p>Доступ закрыт вашей организацией</p>";
  await expect(client.refreshAuth()).rejects.toThrow("A page came");
  expect(unauthorized).not.toHaveBeenCalled();

  service.refreshBody = "Unauthorized";
  // Both callers and the start below share one request, so its refusal is reported once though
  // everyone gets it.
  const callers = [client.refreshAuth(), client.refreshAuth()];
  client.connectSocket();
  const outcomes = await Promise.allSettled(callers);
  expect(outcomes.map((outcome) => outcome.status)).toEqual(["rejected", "rejected"]);
  expect(unauthorized).toHaveBeenCalledTimes(1);
  expect(client.socket.active).toBe(false);

  // After a 500 the connection is tried all the same, and the handshake decides.
  service.refreshStatus = 500;
  client.connectSocket();
  await connected();
  expect(unauthorized).toHaveBeenCalledTimes(1);
});

test("only a success spares the next refreshes of 30 seconds", async () => {
  // The clock stands still unless set. The success falls at 1,000,000: at 1,010,000 it is 10,000
  // ms old and still serves, at 1,031,000 it is past the 30,000 and a third request goes out.
  vi.useFakeTimers({ toFake: ["Date"], now: 1_000_000 });
  service.refreshStatus = 500;
  await expect(client.refreshAuth()).rejects.toMatchObject({
    message: "Refresh failed with 500",
    status: 500,
  });
  service.refreshStatus = 204;
  await client.refreshAuth();
  expect(service.refreshes).toBe(2);

  vi.setSystemTime(1_010_000);
  await client.refreshAuth();
  expect(service.refreshes).toBe(2);
  expect(eventLog("SKIP")[0]).toContain("Using recent refresh token result (10000 ms ago)");
  vi.setSystemTime(1_031_000);
  await client.refreshAuth();
  expect(service.refreshes).toBe(3);
});

test("a refused handshake signs out only when it says exactly so, and is tried again otherwise", async () => {
  // Differs from the exact message only in its first letter, so it counts as a passing failure:
  // the next try comes after 1000 ms, by which time the refusal is lifted.
  service.refusal = "unauthorized";
  client.connectSocket();
  await arrives(() => expect(service.handshakes).toHaveLength(1));
  service.refusal = null;
  await arrives(() => expect(client.socket.connected).toBe(true));
  expect(unauthorized).not.toHaveBeenCalled();

  client.disconnectSocket();
  service.refusal = "Unauthorized";
  client.connectSocket();
  await arrives(() => expect(unauthorized).toHaveBeenCalledTimes(1));
});
