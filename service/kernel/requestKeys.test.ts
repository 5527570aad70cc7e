import { afterAll, beforeAll, expect, test } from "vitest";
import type { Guild } from "../../src/core/records";
import { startTestService, type TestService } from "../aService.testing";

let running: TestService;
beforeAll(async () => void (running = await startTestService()));
afterAll(() => running.close());

test("a request that comes again with its key is answered as before, and carried out once", async () => {
  const anna = await running.person("Анна");
  const found = (key: string, name = "Парк") =>
    anna.post<Guild>(`/guilds?requestKey=${key}`, { name });
  const names = async () => (await anna.get<Guild[]>("/guilds")).map(({ name }) => name);

  const [first, atOnce] = await Promise.all([found("one"), found("one")]);
  expect([atOnce, await found("one")]).toEqual([first, first]);
  expect(await names()).toEqual(["Парк"]);

  await expect(found("two", "")).rejects.toMatchObject({ status: 400 });
  await found("two", "Сад");
  expect(await names()).toEqual(["Парк", "Сад"]);
});
