/*
 * Follows accounts through registration, sign-in, renewal of cookies, password reset and
 * two-factor codes, by requests to a running service. Letters are read from the service's own list
 * of them, which is how the tests get at links and tokens. Time passes by moving the clock that
 * test and service share, since both run in one process. Some tests put cookies back or change
 * rows directly to reach states that requests alone wouldn't produce.
 */
import { once } from "node:events";
import { get, type IncomingMessage } from "node:http";
import { expect, test, vi } from "vitest";
import type { AuthSession, AuthUser } from "../../src/core/records";
import { newClient, PASSWORD, signIn, type Client } from "../aService.testing";
import { freshTestService } from "../aServiceForEachTest.testing";
import { oneTimeCode } from "./oneTimeCodes";
import { sessions } from "./sessions";

/**
 * One test expects the first account to be staff and another counts the rows, so users of earlier
 * tests must be gone.
 */
const running = freshTestService();

const MINUTE = 60_000;
const anna = { email: "Anna@Example.com ", username: "Анна", password: "long enough" };

/**
 * The client keeps the cookies of the answer, so it comes back signed in. The loose type lets
 * tests send malformed applications.
 */
async function register(application: object = anna): Promise<Client> {
  const client = newClient(running.origin);
  await client.post("/auth/register", application);
  return client;
}
/** The link in the newest letter. */
async function linkOfLetter(): Promise<URL> {
  // Newest first, so the first entry is the letter just caused.
  const response = await newClient(running.origin).fetch("/letters.json");
  const [letter] = (await response.json()) as { link: string }[];
  return new URL(letter!.link);
}
const tokenOfLetter = async () => (await linkOfLetter()).searchParams.get("token")!;
/** Moves the clock of this process, the service's included. */
function pass(minutes: number): void {
  // Reads the clock already moved, so calls add up: pass(9) and then pass(2) make 11 minutes. Just
  // Date is replaced; timers keep running, which the requests need.
  const now = Date.now();
  vi.useFakeTimers({ toFake: ["Date"], now: now + minutes * MINUTE });
}

test("whoever registers is signed in and confirms the address by letter", async () => {
  const client = await register();
  const me = await client.get<AuthUser>("/auth/me");
  expect(me).toMatchObject({ username: "Анна", email: "anna@example.com", emailVerifiedAt: null });
  // The client gets its own account here, and even that must not carry anything of the password or
  // the two-factor secret.
  expect(JSON.stringify(me)).not.toMatch(/hash|secret/i);

  const token = await tokenOfLetter();
  // Uses a client without cookies: the link has to work in a browser that isn't signed in.
  const confirm = () => newClient(running.origin).get(`/auth/verify-email?token=${token}`);
  await confirm();
  expect(await client.post("/auth/verify-email/resend")).toEqual({
    alreadyVerified: true,
    sent: false,
  });
  pass(9);
  // Opening the link twice does no harm while it is valid. It still works after 9 minutes and no
  // longer after 11.
  await confirm();
  pass(2);
  await expect(confirm()).rejects.toMatchObject({ status: 400 });
});

test("only the first account of an empty service looks after it", async () => {
  await register();
  await register({ ...anna, email: "boris@example.com", username: "Борис" });
  // Compares the length too, so there are exactly two accounts, in the order of registering.
  expect(running.service.world.table("users").all()).toMatchObject([
    { staff: true },
    { staff: false },
  ]);
});

test.each([
  [{ email: "anna@" }, 400, "Укажите корректный email."],
  [{ username: "   " }, 400, "Укажите имя пользователя."],
  [{ username: "\u200b\u3164 \u2800" }, 400, "Укажите имя пользователя."],
  [{ username: "я".repeat(33) }, 400, "Имя пользователя не может быть длиннее 32 символов."],
  [{ password: "short" }, 400, "Пароль должен быть не короче 8 символов."],
  [{ password: 12345678 }, 400, "Проверьте введённые данные."],
  [{ username: "Борис" }, 409, "Этот email уже зарегистрирован."],
  [{ email: "boris@example.com", username: "анна" }, 409, "Это имя пользователя уже занято."],
])("registration refuses %j", async (change, status, message) => {
  // The last two rows need this account to collide with. "Борис" still comes with Anna's address,
  // and "анна" differs from her name in case alone.
  await register();
  await expect(register({ ...anna, ...change })).rejects.toMatchObject({ status, message });
});

test("signs that nobody sees make no other name", async () => {
  await register();
  // A zero-width space inside, a soft hyphen at the end and a direction mark in front: each looks
  // like "Анна" and has to count as the same name.
  for (const username of ["Ан\u200bна", "Анна\u00ad", "\u2066Анна"]) {
    await expect(register({ ...anna, email: "vera@example.com", username })).rejects.toThrow(
      "Это имя пользователя уже занято.",
    );
  }
});

test("another alphabet makes another name, and joined emoji stay joined", async () => {
  await register();
  // The zero-width joiner holds the emoji together, so it must survive although other invisible
  // signs don't count.
  const username = "Aнна 👩\u200d🚀";
  const client = await register({ ...anna, email: "vera@example.com", username });
  expect(await client.get("/auth/me")).toMatchObject({ username });
  // Looks like the first name but has letters of another alphabet, so it must not be refused as
  // taken.
  await register({ ...anna, email: "dina@example.com", username: "Aннa" });
});

test("every change needs the CSRF token", async () => {
  const client = await running.person("Анна");
  // Cookie and header have to agree; "0" against "1" stands for a request whose sender can't read
  // the cookie.
  client.cookies.set("csrf_token", "0");
  const forged = await client.fetch("/api/auth/2fa/setup", {
    method: "POST",
    headers: { "x-csrf-token": "1" },
  });
  expect(forged.status).toBe(403);
  expect(await forged.json()).toEqual({ message: "Invalid CSRF token" });
});

test("renewed cookies replace the old ones, which stay good for a minute", async () => {
  const client = await running.person("Анна");
  // A copy, because renewing changes the client's own map.
  const old = new Map(client.cookies);
  const other = newClient(running.origin);
  const useOldCookies = (): void => {
    for (const [name, value] of old) other.cookies.set(name, value);
  };
  await client.post("/auth/refresh");
  useOldCookies();
  // Within the minute of grace, so the replaced cookies still renew and this client gets a set of
  // its own.
  await other.post("/auth/refresh");

  pass(14);
  // Using both new sets matters: the old cookies end when their minute is over and newer ones have
  // been used. After 14 minutes the session cookies, good for 15, still work.
  await Promise.all([client.get("/auth/me"), other.get("/auth/me")]);
  useOldCookies();
  await expect(other.post("/auth/refresh")).rejects.toMatchObject({ status: 401 });
  // The refusal also clears the cookies, so the client doesn't keep asking with them.
  expect(other.cookies.size).toBe(0);

  pass(2);
  // Now 16 minutes old, so the session cookie is over, while the refresh cookie lives for 30 days
  // and still renews.
  await expect(client.get("/auth/me")).rejects.toMatchObject({ status: 401 });
  await client.post("/auth/refresh");
  await client.get("/auth/me");
});

test("cookies whose replacement got lost with the line stay good until the new ones are used", async () => {
  const client = await running.person("Анна");
  const old = new Map(client.cookies);
  await client.post("/auth/refresh");
  const renewed = new Map(client.cookies);
  const use = (cookies: Map<string, string>): void => {
    for (const [name, value] of cookies) client.cookies.set(name, value);
  };
  use(old);
  // Far beyond the minute of grace, but the renewed cookies were never used, so the service can't
  // know that they arrived.
  pass(10);
  await client.get("/auth/me");
  use(renewed);
  // This request marks the renewed cookies as used, and with that the old ones end.
  await client.get("/auth/me");
  use(old);
  await expect(client.get("/auth/me")).rejects.toMatchObject({ status: 401 });
});

test("renewals whose answers nobody takes don't pile up", async () => {
  const client = await running.person("Анна");
  const lost = newClient(running.origin);
  for (let time = 0; time < 120; time += 1) {
    // Goes back to the first cookies each time, as a client does that never receives an answer.
    for (const [name, value] of client.cookies) lost.cookies.set(name, value);
    // Refusals are expected near the end: the session keeps the last 100 tickets and adds one, so
    // the 101st renewal drops the first ticket and its cookies stop working.
    await lost.post("/auth/refresh").catch(() => {});
  }
  // The number settles at 101; without the limit it would be 121.
  expect(sessions(running.service).all()[0]!.tickets.length).toBeLessThan(110);
});

test("a blocked user learns the reason and can still sign out", async () => {
  const client = await running.person("Анна");
  const { email } = await client.get<AuthUser>("/auth/me");
  const row = running.service.world.table("users").all()[0]!;
  // The block has no end, so it holds until it is taken away.
  Object.assign(row, { block: { reason: "Спам", until: null } });
  const refusal = { status: 403, message: "Учётная запись заблокирована. Причина: Спам" };
  await expect(client.get("/auth/me")).rejects.toMatchObject(refusal);
  await expect(signIn(running.origin, email, PASSWORD)).rejects.toMatchObject(refusal);
  // The reason is told only after the right password; with a wrong one the answer is the usual
  // 400, as if there were no block.
  await expect(signIn(running.origin, email, "wrong")).rejects.toMatchObject({ status: 400 });
  await client.post("/auth/logout");
  expect(client.cookies.size).toBe(0);
});

test("letters lead to where the client is open, but to no foreign site", async () => {
  await register();
  const { port } = new URL(running.origin);
  const localhost = `http://localhost:${port}`;
  // Pairs of the origin sent and the one expected in the link. The last begins like a local
  // address but belongs to another host, so comparing beginnings wouldn't be enough.
  for (const [origin, address] of [
    [localhost, localhost],
    ["https://elsewhere.example", running.origin],
    ["http://127.0.0.1.elsewhere.example", running.origin],
  ] as const) {
    const body = JSON.stringify({ email: anna.email });
    const path = "/api/auth/password/reset-request";
    // Goes through fetch because the origin header has to be set by hand.
    await newClient(running.origin).fetch(path, { method: "POST", body, headers: { origin } });
    expect((await linkOfLetter()).origin).toBe(address);
  }
});

test.each(["/letters", "/letters.json"])(
  "%s is open to this machine alone, by no other name than its own",
  async (path) => {
    const status = async (host: string) => {
      // Connects to the same service in both cases; just the Host header differs.
      const asked = get(running.origin + path, { headers: { host } });
      const [answer] = (await once(asked, "response")) as [IncomingMessage];
      // Discards the body, since an unread answer would hold its connection.
      answer.resume();
      return answer.statusCode;
    };
    // The port in the header doesn't have to be the real one, but the name has to be a local one.
    expect([await status("localhost:4000"), await status("elsewhere.example")]).toEqual([200, 404]);
  },
);

test("a forgotten password is replaced once, which ends all sessions", async () => {
  const client = await register();
  const asker = newClient(running.origin);
  // Must succeed like the request for a known address, so the answer doesn't tell who has an
  // account.
  await asker.post("/auth/password/reset-request", { email: "nobody@example.com" });
  const letter = async () => {
    await asker.post("/auth/password/reset-request", { email: anna.email });
    return tokenOfLetter();
  };
  // The order matters: asking for the second letter ends the token of the first.
  const earlier = await letter();
  const token = await letter();
  await expect(
    asker.post("/auth/password/reset", { token: earlier, password: "another one" }),
    "a newer letter was sent",
  ).rejects.toMatchObject({ status: 400 });
  const reset = { token, password: "another one" };
  // A refused password must not use up the token, which the next request still needs.
  await expect(
    asker.post("/auth/password/reset", { token, password: "short" }),
  ).rejects.toMatchObject({ status: 400 });
  await asker.post("/auth/password/reset", reset);
  await expect(asker.post("/auth/password/reset", reset)).rejects.toMatchObject({ status: 400 });
  await expect(client.get("/auth/me")).rejects.toMatchObject({ status: 401 });
  await expect(signIn(running.origin, anna.email, anna.password)).rejects.toMatchObject({
    status: 400,
  });
  // Signs in with the address as typed, capitals and space included, so it is cleaned here too.
  const her = await signIn(running.origin, anna.email, reset.password);

  const unused = await letter();
  const change = { currentPassword: reset.password, newPassword: "a third one" };
  // Changing the password while signed in drops the reset link sent just before.
  await her.patch("/users/me/password", change);
  await expect(
    asker.post("/auth/password/reset", { token: unused, password: "another one" }),
    "the password has changed",
  ).rejects.toMatchObject({ status: 400 });
});

test("two-factor sign-in asks for the code of the authenticator", async () => {
  const client = await running.person("Анна");
  const { email } = await client.get<AuthUser>("/auth/me");
  const { secret } = await client.post<{ secret: string }>("/auth/2fa/setup");
  // A new client each time, so no earlier cookies can take the place of the code.
  const enter = (otp?: string) =>
    newClient(running.origin).post("/auth/login", { email, password: PASSWORD, otp });
  // Setting up alone doesn't switch two-factor sign-in on; that takes a verified code.
  await enter();
  for (const otp of ["", "12345"]) {
    await expect(client.post("/auth/2fa/verify", { otp })).rejects.toThrow("OTP_INVALID");
  }
  const code = (seconds = 0) => oneTimeCode(secret, Date.now() + seconds * 1000);
  // The code of the step before is still accepted, and leaves the current one unused for signing
  // in below.
  const spent = code(-30);
  await client.post("/auth/2fa/verify", { otp: spent });
  expect(await client.get("/auth/me")).toMatchObject({ twoFactorEnabled: true });

  // Anchored, so the message has to be this word alone.
  await expect(enter()).rejects.toThrow(/^OTP_REQUIRED$/);
  // The second is a right code, but it was used up by the verification.
  for (const otp of ["12345", spent]) {
    await expect(enter(otp)).rejects.toThrow(/^OTP_INVALID$/);
  }
  await enter(code());

  const row = running.service.world.table("users").all()[0]!;
  Object.assign(row, { twoFactorMode: "ip_change" });
  // Needs no code: this address is known from the sign-in before.
  await enter();
  // Replaces the known addresses with a foreign one, so the test's own address counts as new.
  Object.assign(row, { knownAddresses: ["192.0.2.1"] });
  await expect(enter()).rejects.toThrow("OTP_REQUIRED");

  // The current code was spent on signing in, so this takes the one of the next step.
  await client.post("/auth/2fa/disable", { otp: code(30) });
  await enter();
});

test("every device is listed once, the last used first", async () => {
  const laptop = await register();
  // Sets the two devices' times apart, so the order of the list is certain.
  pass(1);
  const phone = await signIn(running.origin, anna.email, anna.password);
  // Signs in again with the cookies of the first time; the session they belonged to ends, so the
  // phone is not listed twice.
  await phone.post("/auth/login", { email: anna.email, password: anna.password });
  const devices = await phone.get<AuthSession[]>("/auth/sessions");
  expect(devices.map((device) => device.current)).toEqual([true, false]);
  // The tickets hold the hashes of the cookies and must stay inside the service.
  expect(JSON.stringify(devices)).not.toContain("ticket");
  await phone.post("/auth/logout");
  expect(await laptop.get("/auth/sessions")).toHaveLength(1);
});
