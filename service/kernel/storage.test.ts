import { mkdtemp, readdir, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { aPicture, PATIENCE_MS, startTestService } from "../aService.testing";
import { folderStorage } from "./storage";
import { World } from "./world";

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), "velmora-"))));
afterEach(() => rm(folder, { recursive: true, maxRetries: 5 }));

test("a restart keeps accounts, sessions and the files in use", async () => {
  const first = await startTestService({ dataDir: folder });
  const anna = await first.person("Анна");
  const upload = () => anna.upload<{ avatar: string }>("/users/me/avatar", aPicture());
  const [{ avatar: replaced }, { avatar }] = [await upload(), await upload()];
  await first.close();

  const second = await startTestService({ dataDir: folder });
  const cookie = [...anna.cookies].map(([name, value]) => `${name}=${value}`).join("; ");
  const me = await fetch(`${second.origin}/api/auth/me`, { headers: { cookie } });
  expect(await me.json()).toMatchObject({ id: anna.id, avatar });
  expect((await fetch(second.origin + avatar)).status).toBe(200);
  expect((await fetch(second.origin + replaced)).status).toBe(404);
  expect((await second.person("Борис")).id).toBeGreaterThan(anna.id);
  await second.close();
});

test("changes reach the disk by themselves, and a failed attempt is made up for", async () => {
  const storage = folderStorage(folder);
  await storage.load();
  const world = new World();
  world.table("things").insert({});
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});

  await rm(folder, { recursive: true });
  storage.changed(world);
  await vi.waitFor(() => expect(complaint).toHaveBeenCalledOnce(), PATIENCE_MS);

  await folderStorage(folder).load();
  storage.changed(world);
  await vi.waitFor(async () => expect(await readdir(folder)).toContain("world.json"), PATIENCE_MS);
  expect((await folderStorage(folder).load())?.table("things").all()).toEqual([{ id: 1 }]);
  await storage.close();
});
