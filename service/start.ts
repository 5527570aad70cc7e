import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { createAdaptorServer } from "@hono/node-server";
import { Hono } from "hono";
import type { Id } from "../src/core/records";
import { createApi } from "./kernel/api";
import { CannotStart } from "./kernel/cannotStart";
import { clientFiles } from "./kernel/clientFiles";
import { createGateway } from "./kernel/gateway";
import { Refusal } from "./kernel/refusal";
import type { Service } from "./kernel/service";
import { folderStorage, memoryStorage } from "./kernel/storage";
import { DAY_MS } from "./kernel/time";
import { World } from "./kernel/world";
import { SECTIONS } from "./sections";
import { readSettings, type Settings } from "./settings";
import { openDemoAccounts, type Credentials } from "./world/demoAccounts";
import { buildFirstWorld } from "./world/firstWorld";

export interface RunningService {
  readonly service: Service;
  readonly origin: string;
  /** With what the people of the first world sign in. */
  readonly accounts: Credentials[];
  close(): Promise<void>;
}

/** Starts everything on one port. What the settings leave out suits a test: a free port, nothing kept or printed. */
export async function startService(settings: Partial<Settings> = {}): Promise<RunningService> {
  const all = { ...readSettings({ DATA_DIR: "", PORT: "0" }), quiet: true, ...settings };
  const storage = all.dataDir ? folderStorage(all.dataDir) : memoryStorage();
  const stored = await storage.load();
  const world = stored ?? new World();
  const gateway = createGateway();
  const clock = createClock();

  const service: Service = {
    world,
    storage,
    settings: all,
    gateway,
    origin: "",
    ...clock,
    changed: (size) => storage.changed(world, size),
    log: all.quiet ? () => {} : console.log,
    circleOf(userId, among) {
      const circle = new Set<Id>();
      for (const section of SECTIONS) {
        for (const id of section.circle?.(service, userId) ?? []) {
          if (id !== userId && (!among || among.has(id))) circle.add(id);
        }
      }
      return circle;
    },
    releaseAccount(userId) {
      for (const section of SECTIONS) section.accountDeleted?.(service, userId);
    },
  };

  const site = new Hono();
  site.onError((error, context) => {
    if (error instanceof Refusal) return context.text(error.message, error.status);
    console.error(error);
    return context.text("Внутренняя ошибка сервера.", 500);
  });
  const api = createApi(service);
  for (const section of SECTIONS) {
    section.endpoints?.(api);
    section.events?.(gateway, service);
    section.pages?.(site, service);
  }
  site.route("/api", api.router);
  site.all("/api/*", (context) => context.json({ message: "Не найдено." }, 404));
  site.get("*", clientFiles(all.clientDir));

  if (!stored && all.world === "demo") await buildFirstWorld(service);
  const accounts = await openDemoAccounts(service);
  service.changed();

  // A browser hears a refusal only when its whole upload was taken. The adaptor would cut it short.
  const options = { fetch: site.fetch, autoCleanupIncoming: false };
  const http = createAdaptorServer(options) as Server;
  // After the usual five seconds the end of a silent connection often meets the next request on it.
  http.keepAliveTimeout = 60_000;
  // Whoever reads a request ends it after a silence, and not because it takes long. Some are refused unread.
  http.requestTimeout = DAY_MS;
  gateway.attach(service, http);
  try {
    await listen(http, all);
  } catch (error) {
    await storage.close();
    throw error;
  }
  const { port } = http.address() as AddressInfo;
  const host = all.host === "0.0.0.0" || all.host === "::" ? "localhost" : all.host;
  service.origin = `http://${host.includes(":") ? `[${host}]` : host}:${port}`;
  await storage.tellOrigin(service.origin);

  return {
    service,
    origin: service.origin,
    accounts,
    async close() {
      // A closed port would count as a crash, and the next start take the folder before all is written.
      await storage.tellOrigin("").catch(console.error);
      await gateway.close();
      for (const section of SECTIONS) await section.close?.(service);
      clock.stop();
      await storage.close();
    },
  };
}

/**
 * For programs: what keeps the service from starting is told in a sentence, and ends them. They also end,
 * once all is written, with Ctrl+C, with their terminal, and when the system asks for it.
 */
export async function startProgram(): Promise<RunningService> {
  // In the background it outlives the terminal that it prints to.
  for (const output of [process.stdout, process.stderr]) output.on("error", () => {});
  try {
    const running = await startService(readSettings(process.env));
    for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
      process.once(signal, () => void endProgram(running));
    }
    return running;
  } catch (error) {
    if (!(error instanceof CannotStart)) throw error;
    console.error(error.message);
    return process.exit(1);
  }
}

async function endProgram(running: RunningService): Promise<never> {
  try {
    await running.close();
  } catch (error) {
    console.error("The last changes could not be written:", error);
    return process.exit(1);
  }
  return process.exit(0);
}

function createClock(): Pick<Service, "now" | "after"> & { stop(): void } {
  const timers = new Set<NodeJS.Timeout>();
  let stopped = false;
  return {
    now: () => Date.now(),
    after(delayMs, job) {
      if (stopped) return () => {};
      const timer = setTimeout(() => {
        timers.delete(timer);
        job();
      }, delayMs);
      timers.add(timer);
      return () => {
        clearTimeout(timer);
        timers.delete(timer);
      };
    },
    stop() {
      stopped = true;
      for (const timer of timers) clearTimeout(timer);
    },
  };
}

function listen(http: Server, { port, host }: Settings): Promise<void> {
  return new Promise((resolve, reject) => {
    http.once("error", ({ code, message }: NodeJS.ErrnoException) => {
      const what =
        code === "EADDRINUSE"
          ? "is taken by another program. Choose another one in PORT; 0 takes a free one."
          : `can't be opened (${message}). Change PORT or HOST.`;
      reject(new CannotStart(`Port ${port} of ${host} ${what}`));
    });
    http.listen(port, host, resolve);
  });
}
