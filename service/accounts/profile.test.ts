/*
 * Drives the account endpoints over HTTP, as clients do, and checks what they answer and what they
 * leave behind. A signed-in client is made before each test, and others join where a second person
 * or device is needed. Refusals are checked by their status. Most results are read back through
 * the endpoints; the test of last visits writes to the user's row directly, because a visit of
 * years ago can't be made by requests.
 */
import { beforeEach, expect, test } from "vitest";
import type { AuthUser, UserProfile } from "../../src/core/records";
import { aPicture, newClient, PASSWORD, signIn, type Client } from "../aService.testing";
import { users } from "./users";
import { freshTestService } from "../aServiceForEachTest.testing";

/**
 * Several tests create a "Борис", and names are unique, so the tests depend on not sharing their
 * users.
 */
const running = freshTestService();
let anna: Client;
// The void makes the hook return nothing: Vitest would take a returned function for a cleanup.
beforeEach(async () => void (anna = await running.person("Анна")));

/**
 * Name and type claim a PNG while the content begins as a GIF does, so the refusals below show
 * that the content decides.
 */
const GIF = new File(["GIF89a"], "picture.png", { type: "image/png" });

test("changes answer with the changed fields, and a new address has to be confirmed", async () => {
  await anna.patch("/users/me", { showProTag: false });
  const mood = { id: "win", emoji: "🏆", label: "Настроен побеждать" };
  // toEqual allows no further fields: showProTag changed in the request before and must not come
  // back here. The spaces around the name are cut off.
  expect(await anna.patch("/users/me", { username: " Аня ", mood })).toEqual({
    username: "Аня",
    mood,
  });
  const email = "anya@example.com";
  await newClient(running.origin).post("/auth/register", {
    email: "vera@example.com",
    username: "Вера",
    password: PASSWORD,
  });
  // Differs from Vera's address in case alone and still counts as taken.
  await expect(anna.patch("/users/me", { email: "Vera@example.com" })).rejects.toMatchObject({
    status: 409,
  });
  expect(await anna.patch("/users/me", { email })).toEqual({ email });
  // Newest first. The length is compared too, so the refused change must not have sent a letter.
  const letters = await anna.fetch("/letters.json");
  expect(await letters.json()).toMatchObject([{ to: email }, { to: "vera@example.com" }]);
  await expect(anna.patch("/users/me", { preferredTag: "ABC" })).rejects.toMatchObject({
    status: 400,
  });
  expect(await anna.get("/auth/me")).toMatchObject({ username: "Аня", email, showProTag: false });
});

test("avatars are pictures, and moving ones are for paid tiers", async () => {
  const { avatar } = await anna.upload<{ avatar: string }>("/users/me/avatar", aPicture());
  expect(avatar).toMatch(/^\/uploads\/\w+\.png$/);
  for (const path of [avatar, `/api${avatar}`]) {
    const shown = await newClient(running.origin).fetch(path);
    expect([shown.status, shown.headers.get("content-type")]).toEqual([200, "image/png"]);
  }
  // The avatar is refused for want of a tier (403), the cover because no tier allows a moving one
  // (400).
  await expect(anna.upload("/users/me/avatar", GIF)).rejects.toMatchObject({ status: 403 });
  await expect(anna.upload("/users/me/cover", GIF)).rejects.toMatchObject({ status: 400 });
  await expect(
    anna.upload("/users/me/cover", new File(["<svg>"], "picture.png")),
  ).rejects.toMatchObject({
    status: 400,
  });
  const rich = await running.person("Борис", { subscriptionPremium: true });
  await rich.upload("/users/me/avatar", GIF);
});

test("a new password ends the other sessions", async () => {
  const { email } = await anna.get<AuthUser>("/auth/me");
  const other = await signIn(running.origin, email, PASSWORD);
  const change = { currentPassword: PASSWORD, newPassword: "another one" };
  await expect(
    anna.patch("/users/me/password", { ...change, currentPassword: "wrong" }),
  ).rejects.toMatchObject({ status: 400 });
  await anna.patch("/users/me/password", change);
  await anna.get("/auth/me");
  // The device that changed the password stays signed in, while this one has to sign in again.
  await expect(other.get("/auth/me")).rejects.toMatchObject({ status: 401 });
  await signIn(running.origin, email, change.newPassword);
});

test("a deleted account takes its friendships, files and sessions along", async () => {
  const boris = await running.person("Борис");
  const { id } = await anna.post<{ id: number }>("/friends/request", { username: "Борис" });
  // The friendship must exist first, or the empty list further down would prove nothing.
  await boris.post(`/friends/accept/${id}`);
  const { avatar } = await anna.upload<{ avatar: string }>("/users/me/avatar", aPicture());
  const connection = await anna.connect();
  await anna.delete("/users/me");
  // Waits for the service to close the open connection; if deleting left it open, the test would
  // hang here until it times out.
  await connection.ended;
  expect(anna.cookies.size).toBe(0);
  expect(await boris.get("/friends/list")).toEqual([]);
  await expect(boris.get(`/users/${anna.id}`)).rejects.toMatchObject({ status: 404 });
  expect((await boris.fetch(avatar)).status).toBe(404);
});

test("profiles show what everybody may know", async () => {
  const boris = await running.person("Борис");
  const seen = await boris.get<UserProfile>(`/users/${anna.id}`);
  expect(seen).toMatchObject({ username: "Анна", friendsCount: 0, serversCount: 0 });
  expect(seen).not.toHaveProperty("email");
  expect(seen).not.toHaveProperty("walletBalance");
});

test("nobody learns more of a last visit than its owner shows", async () => {
  const day = 24 * 3_600_000;
  const boris = await running.person("Борис", { lastSeenVisibility: "hidden" });
  const row = users(running.service).get(boris.id)!;
  const shown: number[] = [];
  // Two ages for each of the four steps: 0.1 and 2 days are both shown as 3, 8 and 20 as 14, 40
  // and 300 as 100, 400 and 900 as 500.
  for (const days of [0.1, 2, 8, 20, 40, 300, 400, 900]) {
    row.lastSeenAt = new Date(Date.now() - days * day).toISOString();
    const { lastSeenAt } = await anna.get<UserProfile>(`/users/${boris.id}`);
    shown.push(Math.floor((Date.now() - Date.parse(lastSeenAt!)) / day));
  }
  expect(shown).toEqual([3, 3, 14, 14, 100, 100, 500, 500]);
  row.lastSeenVisibility = "date";
  // From midnight to midnight in Moscow.
  for (const time of ["2026-05-03T21:00:00.000Z", "2026-05-04T20:59:59.999Z"]) {
    row.lastSeenAt = time;
    const { lastSeenAt } = await anna.get<UserProfile>(`/users/${boris.id}`);
    // Both ends of that day give the same answer, noon in Moscow, so the hour of the visit can't
    // be told from it.
    expect(lastSeenAt).toBe("2026-05-04T09:00:00.000Z");
  }
});

test("referral codes count those who came with them", async () => {
  const { code } = await anna.get<{ code: string }>("/users/me/referrals");
  await newClient(running.origin).post("/auth/register", {
    email: "boris@example.com",
    username: "Борис",
    password: PASSWORD,
    referralCode: code,
  });
  expect(await anna.get("/users/me/referrals")).toMatchObject({
    count: 1,
    invited: [{ username: "Борис" }],
  });
});
