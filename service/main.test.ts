import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { newClient, PASSWORD, signIn } from "./aService.testing";

/** Twice a whole program, on a machine that has other things to do. */
const LONG_MS = 90_000;

/** The service as a program of its own, as `npm start` runs it. */
async function start(folder: string) {
  const program = spawn(
    process.execPath,
    ["--import", "tsx", join(import.meta.dirname, "main.ts")],
    {
      env: { ...process.env, PORT: "0", HOST: "", DATA_DIR: folder, WORLD: "empty" },
      stdio: ["ignore", "pipe", "inherit"],
    },
  );
  let printed = "";
  while (!/ready: \S+\s/.test(printed)) {
    const [text] = (await once(program.stdout, "data")) as [Buffer];
    printed += String(text);
  }
  // As when its terminal is closed: from now on it prints letters and complaints for nobody.
  program.stdout.destroy();
  return {
    origin: /ready: (\S+)/.exec(printed)![1]!,
    async end(): Promise<unknown> {
      program.kill("SIGTERM");
      const [code] = (await once(program, "exit")) as [number];
      return code;
    },
  };
}

test(
  "what somebody did last before the end is there after the next start",
  { timeout: LONG_MS },
  async () => {
    const folder = await mkdtemp(join(tmpdir(), "velmora-"));
    const first = await start(folder);
    const email = "anna@example.com";
    const account = { email, username: "Анна", password: PASSWORD };
    await newClient(first.origin).post("/auth/register", account);
    expect(await first.end()).toBe(0);

    const second = await start(folder);
    const anna = await signIn(second.origin, email, PASSWORD);
    expect(await anna.get("/auth/me")).toMatchObject({ username: "Анна" });
    expect(await second.end()).toBe(0);
    await rm(folder, { recursive: true });
  },
);
