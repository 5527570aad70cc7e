/*
 * Starts the test service with the "demo" world and looks around in it through signed-in clients,
 * to see that accounts, conversations, guilds and staff matters can be found. The tests that need
 * a service each start their own and close it as the last step, so they share no state. The last
 * test needs none and parses the conversations directly with linesOf. The expected counts follow
 * from what the world's builders write, so a change to the seeded data may have to be repeated
 * here.
 */
import { expect, test } from "vitest";
import type {
  Channel,
  CursorPage,
  Dialog,
  DialogUnread,
  Guild,
  GuildMessage,
} from "../../src/core/records";
import { oneTimeCode } from "../accounts/oneTimeCodes";
import { newClient, signIn, startTestService, type Client } from "../aService.testing";
import { CONVERSATIONS, type Room } from "./conversations";
import { DEMO_PASSWORD } from "./demoAccounts";
import { linesOf } from "./lines";

test("people of the first world sign in and find their conversations", async () => {
  const running = await startTestService({ world: "demo" });
  expect(running.accounts[0]).toMatchObject({ isStaff: true, password: DEMO_PASSWORD });
  const anna = await signIn(running.origin, "anna@velmora.test", DEMO_PASSWORD);
  const channels = await anna.get<{ id: number; name: string }[]>("/channels/1");
  const { id } = channels.find((channel) => channel.name === "кооператив")!;
  const { items } = await anna.get<CursorPage<GuildMessage>>(`/messages/history/${id}?limit=200`);
  const times = items.map((message) => message.createdAt);
  expect(times).toEqual(times.toSorted());
  // linesOf moves each line later than the one before it, so a long conversation that begins only
  // minutes ago could run past the present. This keeps the last line in the past.
  expect(Date.parse(times.at(-1)!)).toBeLessThan(Date.now());
  expect(await anna.get("/friends/incoming")).toHaveLength(1);

  const boris = await signIn(running.origin, "boris@velmora.test", DEMO_PASSWORD);
  expect(await boris.get("/invites/pending")).toHaveLength(1);
  expect((await boris.get<CursorPage<Dialog>>("/dm")).items).toHaveLength(3);
  const unread = await anna.get<DialogUnread[]>("/dm/unread");
  // talk marks older lines as read for all speakers of a room, but lines of the last hour only for
  // their author. What is left unread for Анна is therefore a dialog with fresh words from
  // somebody else.
  expect(unread.filter((dialog) => dialog.unreadCount > 0)).toHaveLength(1);

  // The secret is taken out first, so that spreading the rest into the login body below does not
  // send it along.
  const { secret, ...gleb } = running.accounts.find((account) => account.secret)!;
  await expect(signIn(running.origin, gleb.email, gleb.password)).rejects.toThrow("OTP_REQUIRED");
  const otp = oneTimeCode(secret!, Date.now());
  await newClient(running.origin).post("/auth/login", { ...gleb, otp });
  // Егор is settled with a block, and his sign-in has to end in 403, unlike the 400 that a wrong
  // password gives in the test of passwords below.
  await expect(signIn(running.origin, "egor@velmora.test", DEMO_PASSWORD)).rejects.toMatchObject({
    status: 403,
  });
  await running.close();
});

test("there is something to decide, to join and to read for everybody", async () => {
  const running = await startTestService({ world: "demo" });
  const people = ["anna", "boris", "dina"].map((name) =>
    signIn(running.origin, `${name}@velmora.test`, DEMO_PASSWORD),
  );
  // Promise.all keeps the order of the names, whichever sign-in finishes first, so the three
  // clients land in the right variables.
  const [anna, boris, dina] = (await Promise.all(people)) as [Client, Client, Client];
  const own = (await anna.get<Guild[]>("/guilds")).map((guild) => guild.id);
  const others = (await anna.get<Guild[]>("/guilds/top")).filter(({ id }) => !own.includes(id));
  // PUBLIC_GUILDS spans seven categories; at least five of them have to show up once Анна's own
  // guilds are filtered out.
  expect(new Set(others.map((guild) => guild.publicCategory)).size).toBeGreaterThan(4);
  expect(await anna.get("/invites/pending")).toHaveLength(1);

  const news = (await anna.get<Channel[]>("/channels/1")).find(({ type }) => type === "post")!;
  const { items } = await anna.get<CursorPage<GuildMessage>>(`/messages/history/${news.id}`);
  for (const { fileUrl } of items) expect((await anna.fetch(fileUrl!)).status).toBe(200);

  expect(await anna.get("/support/admin/tickets")).toHaveLength(2);
  expect(await boris.get("/support/tickets")).toHaveLength(1);
  expect(await anna.get("/reports")).toHaveLength(1);
  expect(await anna.get("/admin/game-requests")).toHaveLength(1);
  expect(await anna.get("/admin/system-logs")).toMatchObject({ total: 5 });
  // Дина owns the one guild in the table with hadPro, and its PRO ended six days before the
  // present.
  expect(await dina.get("/guilds/pro-expiry/reminder")).toMatchObject({ showReminder: true });
  await running.close();
});

test("reachable from the network, it gives everybody a password of their own", async () => {
  const running = await startTestService({ world: "demo", host: "0.0.0.0" });
  const passwords = running.accounts.map((account) => account.password);
  // One comparison proves two things. With six accounts the set must hold seven passwords; two
  // people with the same one, or anybody with DEMO_PASSWORD, would leave six.
  expect(new Set([...passwords, DEMO_PASSWORD]).size).toBe(passwords.length + 1);
  const { email, password } = running.accounts[0]!;
  await expect(signIn(running.origin, email, DEMO_PASSWORD)).rejects.toMatchObject({ status: 400 });
  await signIn(running.origin, email, password);
  await running.close();
});

test("every written line is understood", () => {
  for (const room of Object.keys(CONVERSATIONS) as Room[]) {
    for (const { author, text } of linesOf(room, Date.now())) {
      // The excluded characters are the marks of the notation, so a mark left in the text means
      // that it was not parsed. A line that does not match at all gives an empty author and text,
      // which fails here too.
      expect(`${author}: ${text}`).toMatch(/^\p{Lu}\p{Ll}+: [^{}#↑📌[\]|]+$/u);
    }
  }
});
