/*
 * Repeats requests under one requestKey against a running service, to see that the work is done
 * once and that the kept answer reaches nobody but its sender. Keys are repeated at once, later
 * and by several people.
 */
import { expect, test } from "vitest";
import type { Guild, SupportTicket } from "../../src/core/records";
import { newClient, Refused } from "../aService.testing";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

test("a request that comes again with its key is answered as before, and carried out once", async () => {
  const anna = await running.person("Анна");
  const found = (key: string, name = "Парк") =>
    anna.post<Guild>(`/guilds?requestKey=${key}`, { name });
  const names = async () => (await anna.get<Guild[]>("/guilds")).map(({ name }) => name);

  // Neither waits for the other, so the second can arrive while the first answer is still being
  // made and has to share it.
  const [first, atOnce] = await Promise.all([found("one"), found("one")]);
  expect([atOnce, await found("one")]).toEqual([first, first]);
  await anna.post("/auth/refresh");
  expect(await found("one")).toEqual(first);
  expect(await names()).toEqual(["Парк"]);

  // A refusal doesn't use the key up: the next line sends the same one with a proper name and is
  // carried out.
  await expect(found("two", "")).rejects.toMatchObject({ status: 400 });
  await found("two", "Сад");
  expect(await names()).toEqual(["Парк", "Сад"]);
});

test("a message in a long ticket comes once, though its answer is the whole ticket", async () => {
  const anna = await running.person("Анна");
  await anna.post("/support/tickets", { subject: "", message: "x".repeat(10_000) });
  const [ticket] = await anna.get<SupportTicket[]>("/support/tickets");
  const write = (key: number) =>
    anna.post<SupportTicket>(`/support/tickets/${ticket!.id}/messages?requestKey=${key}`, {
      message: "x".repeat(10_000),
    });
  // Key 2 goes out three times in all, yet counts once: the opening message, that of key 1 and one
  // of key 2 make three.
  for (const key of [1, 2, 2]) await write(key);
  expect((await write(2)).messages).toHaveLength(3);
});

test("nobody hears what somebody else was answered", async () => {
  const [anna, boris] = await running.people("Анна", "Борис");
  const nobody = newClient(running.origin);
  const read = "/auth/me?requestKey=known&x=.png";
  await anna.get(read);
  expect(await boris.get(read)).toMatchObject({ id: boris.id });
  await expect(nobody.get(read)).rejects.toEqual(new Refused(401, "Unauthorized"));

  const change = "/auth/2fa/setup?requestKey=known";
  expect(await boris.post(change)).not.toEqual(await anna.post(change));

  const renew = "/auth/refresh?requestKey=known";
  await anna.post(renew);
  await expect(nobody.post(renew)).rejects.toMatchObject({ status: 401 });

  const register = (password: string) => {
    const person = { email: "vera@example.com", username: "Вера", password };
    return newClient(running.origin).post("/auth/register?requestKey=known", person);
  };
  await register("her password");
  await register("her password");
  // Without a session the body is part of what is compared, so another password makes a new
  // request, which meets the existing account.
  await expect(register("a guess of it")).rejects.toMatchObject({ status: 409 });
});
