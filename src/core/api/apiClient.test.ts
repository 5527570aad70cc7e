/*
 * Runs the API client against a real HTTP server on this machine and checks what it sends, repeats
 * and reports. A test first fills `answers`, then makes its calls, and finally reads `asked`,
 * where the server has noted each request but the preflights. Server, modules and cookie are set
 * up anew for each test. Most cases turn on the refresh: when it is sent, whether the refused
 * request follows again, and when `auth:logout` is raised.
 */
import { createServer } from "node:http";
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isRefused, isUnknown, refusalMessage } from "./refusal";

interface Asked {
  line: string;
  key: string | null;
  token: string | undefined;
  type: string | undefined;
  body: string;
}
/**
 * A string is served as HTML and anything else as JSON; without a body the reply is empty.
 */
type Answer = [status: number, body?: unknown];

/** What the service was asked, and how it answers: 204 unless a list says otherwise. */
let asked: Asked[];
/**
 * Keyed by method and path, such as "GET /guilds". Each request uses up the first answer of its
 * list.
 */
let answers: Record<string, Answer[]>;
let server: Server;
let client: typeof import("./apiClient");
let account: typeof import("./account");
const signedOut = vi.fn<() => void>();

beforeEach(async () => {
  asked = [];
  answers = {};
  server = createServer((request, response) => {
    // The page and the server have different origins. With credentials a browser accepts only an
    // origin that is named, not a wildcard.
    response.setHeader("Access-Control-Allow-Origin", window.location.origin);
    response.setHeader("Access-Control-Allow-Credentials", "true");
    response.setHeader("Access-Control-Allow-Headers", "content-type, x-csrf-token");
    response.setHeader("Access-Control-Allow-Methods", "PATCH, DELETE");
    // Preflights are answered before anything is noted, or they would turn up among the expected
    // lines.
    if (request.method === "OPTIONS") {
      response.writeHead(204).end();
      return;
    }
    let body = "";
    request.setEncoding("utf8");
    request.on("data", (part: string) => (body += part));
    request.on("end", () => {
      const address = new URL(request.url!, "http://service");
      const line = `${request.method} ${address.pathname.replace("/api", "")}`;
      const key = address.searchParams.get("requestKey");
      const token = request.headers["x-csrf-token"] as string | undefined;
      asked.push({ line, key, token, type: request.headers["content-type"], body });
      // With [[401], [200]] the first request gets 401, the second 200 and a third 204.
      const [status, reply] = answers[line]?.shift() ?? [204];
      const isPage = typeof reply === "string";
      response.writeHead(status, { "Content-Type": isPage ? "text/html" : "application/json" });
      response.end(isPage || reply === undefined ? reply : JSON.stringify(reply));
    });
  });
  // Port 0 lets the system choose a free one, which the next line reads back.
  await new Promise<void>((listening) => server.listen(0, "127.0.0.1", listening));
  vi.stubEnv("VITE_API_BASE", `http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  // The modules must load after the address is set, and afresh, so that nothing they read or keep
  // at loading comes from the previous test. Both imports then share one new `apiClient`.
  vi.resetModules();
  client = await import("./apiClient");
  account = await import("./account");
  document.cookie = "csrf_token=0123abcd";
  signedOut.mockReset();
  window.addEventListener("auth:logout", signedOut);
});

afterEach(() => {
  window.removeEventListener("auth:logout", signedOut);
  document.cookie = "csrf_token=; max-age=0";
  vi.unstubAllEnvs();
  server.close();
});

const lines = () => asked.map(({ line }) => line);
/**
 * Undefined stands for a failure that carries no response.
 */
const statusOf = (request: Promise<unknown>) =>
  request.then(
    () => "fulfilled",
    (error: { response?: { status: number } }) => error.response?.status,
  );

test("only requests that change something carry the token", async () => {
  await client.apiClient.get("/guilds");
  await client.apiClient.delete("/guilds/1");
  expect(asked.map(({ token }) => token)).toEqual([undefined, "0123abcd"]);
});

test("without a token a refresh goes first, but not where the service needs none", async () => {
  document.cookie = "csrf_token=; max-age=0";
  // Both refreshes are refused, and the calls that waited for them are sent all the same.
  answers["POST /auth/refresh"] = [[401], [401]];
  await account.login("a@velmora.test", "secret");
  await account.resetPassword("token", "new secret");
  await account.changePassword("secret", "new secret");
  expect(lines()).toEqual([
    "POST /auth/refresh",
    "POST /auth/login",
    "POST /auth/password/reset",
    "POST /auth/refresh",
    "PATCH /users/me/password",
  ]);
  expect(JSON.parse(asked[1]!.body)).toEqual({ email: "a@velmora.test", password: "secret" });
});

test("an expired session is renewed once, and the request sent again as it was", async () => {
  answers["PATCH /users/me"] = [[401], [200, { username: "Ира" }]];
  // A 403 that speaks of the CSRF token leads to a refresh just as a 401 does. The repeated upload
  // finds the list empty and gets 204.
  answers["POST /users/me/avatar"] = [[403, { message: "Invalid CSRF token" }]];
  await expect(account.updateProfile({ username: ` Ира ` })).resolves.toEqual({ username: "Ира" });
  await account.uploadAvatar(new File(["picture"], "me.png", { type: "image/png" }));

  expect(lines()).toEqual([
    "PATCH /users/me",
    "POST /auth/refresh",
    "PATCH /users/me",
    "POST /users/me/avatar",
    "POST /auth/refresh",
    "POST /users/me/avatar",
  ]);
  // The gaps skip the two refreshes.
  const [json, , jsonAgain, form, , formAgain] = asked;
  expect(json?.body).toBe('{"username":"Ира"}');
  expect(jsonAgain).toEqual(json);
  expect(form?.key).toBeTruthy();
  // The repeat carries the key of the first attempt, not a new one.
  expect(formAgain?.key).toBe(form?.key);
  for (const upload of [form, formAgain]) {
    expect(upload?.type).toMatch(/^multipart\/form-data; boundary=/);
    // `[^]*` also crosses the line breaks between a part's headers and its content, which a dot
    // would not.
    expect(upload?.body).toMatch(/name="file"; filename="me.png"[^]*picture/);
  }
});

test("a second refusal reaches the caller, and signs nobody out", async () => {
  // The refresh succeeds with the default 204, so the second 401 comes from a renewed session and
  // isn't renewed again.
  answers["GET /auth/me"] = [[401], [401]];
  expect(await statusOf(client.apiClient.get("/auth/me"))).toBe(401);
  expect(lines()).toEqual(["GET /auth/me", "POST /auth/refresh", "GET /auth/me"]);
  expect(signedOut).not.toHaveBeenCalled();
});

// Signing out takes both a 401 to the request and a 401 or 403 to the refresh. A 502 says nothing
// about the session, and a bad token alone doesn't end it.
test.each([
  { refused: [401], refresh: [401], signsOut: true },
  { refused: [401], refresh: [403, { message: "Учётная запись заблокирована." }], signsOut: true },
  { refused: [401], refresh: [502], signsOut: false },
  { refused: [403, { message: "bad CSRF token" }], refresh: [401], signsOut: false },
] as { refused: Answer; refresh: Answer; signsOut: boolean }[])(
  "a refresh answered $refresh after $refused: signed out $signsOut",
  async ({ refused, refresh, signsOut }) => {
    answers["GET /guilds"] = [refused];
    answers["POST /auth/refresh"] = [refresh];
    // The caller sees the status of the refresh, not of its own request: 502 in the third case,
    // although the request got 401.
    expect(await statusOf(client.apiClient.get("/guilds"))).toBe(refresh[0]);
    expect(signedOut).toHaveBeenCalledTimes(signsOut ? 1 : 0);
  },
);

test.each([
  { moment: "DELETE", sent: ["DELETE /guilds/1"] },
  { moment: "POST", sent: ["DELETE /guilds/1", "POST /auth/refresh"] },
])(
  "what somebody asked for is not done for who signs in during the $moment",
  async ({ moment, sent }) => {
    // Imported here, after the modules were reset, to get the same instance that the client uses.
    const { endSignInSignal } = await import("./signInSignal");
    // This second listener runs while the request has no answer yet. Comparing the method keeps
    // the preflight from ending the sign-in too early.
    server.on("request", ({ method }) => {
      if (method === moment) endSignInSignal();
    });
    answers["DELETE /guilds/1"] = [[401]];
    expect(await statusOf(client.apiClient.delete("/guilds/1"))).not.toBe("fulfilled");
    expect(lines()).toEqual(sent);
    expect(signedOut).not.toHaveBeenCalled();
  },
);

test("an answer that comes after its sign-in reaches nobody, unless it is what has ended or begun one", async () => {
  const { endSignInSignal } = await import("./signInSignal");
  // Every request now ends the sign-in before its answer is out, yet the last three calls must
  // still succeed.
  server.on("request", endSignInSignal);
  await expect(account.changePassword("secret", "new secret")).rejects.toThrow("has ended");
  await account.login("a@velmora.test", "secret");
  await account.logout();
  await account.deleteAccount();
});

test("what an expired session has refused is not done, also when its renewal isn't answered", async () => {
  answers = { "PATCH /users/me": [[401]], "POST /auth/refresh": [[503]] };
  const failure: unknown = await account.updateProfile({}).catch((error: unknown) => error);
  // Not unknown, because the 401 shows that the change wasn't made; not refused either, because
  // the renewal merely failed to get through.
  expect([isUnknown(failure), isRefused(failure)]).toEqual([false, false]);
});

test("a page from something in front of the service is no answer, and signs nobody out", async () => {
  for (const status of [401, 403]) {
    answers["GET /dm"] = [[status, "<p>Доступ закрыт вашей организацией</p>"]];
    // The status is missing on purpose: with it, callers would take the page for a refusal by the
    // service. Nor does the 401 lead to a refresh, as the lines below show.
    expect(await statusOf(client.apiClient.get("/dm"))).toBeUndefined();
  }
  expect([lines(), signedOut.mock.calls]).toEqual([["GET /dm", "GET /dm"], []]);
  answers["GET /guilds"] = [[200, "<p>Оплатите доступ в интернет</p>"]];
  await expect(client.apiClient.get("/guilds")).rejects.toThrow("A page came");
});

test("a bare text is the service's own answer, under whatever type it comes", async () => {
  // The server sends these strings as HTML too, so only the absence of markup tells them from the
  // pages in the test above.
  answers["POST /auth/login"] = [
    [400, "OTP_REQUIRED"],
    [200, "OK"],
  ];
  const refusal: unknown = await account.login("a@velmora.test", "secret").catch((error) => error);
  expect(refusalMessage(refusal)).toBe("OTP_REQUIRED");
  await expect(account.login("a@velmora.test", "secret", "123456")).resolves.toBeUndefined();
});

test("other refusals are passed on at once", async () => {
  answers["GET /guilds"] = [[403, { message: "Недостаточно прав." }]];
  // This 401 asks for a code and doesn't mean an expired session, so no refresh may follow.
  answers["POST /auth/login"] = [[401, { message: "OTP_REQUIRED" }]];
  expect(await statusOf(client.apiClient.get("/guilds"))).toBe(403);
  expect(await statusOf(account.login("a@velmora.test", "secret"))).toBe(401);
  expect(lines()).toEqual(["GET /guilds", "POST /auth/login"]);
});

test("a registration sends the name cut and then trimmed, the password as typed", async () => {
  // The name is 40 characters long, with its two spaces where the cut falls. Trimmed first, it
  // would lose nothing and could then end in a space.
  await account.register(" a@velmora.test ", `${"x".repeat(30)}  ${"y".repeat(8)}`, " secret ");
  expect(JSON.parse(asked[0]!.body)).toEqual({
    email: "a@velmora.test",
    username: "x".repeat(30),
    password: " secret ",
  });
});
