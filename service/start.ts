import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { createAdaptorServer } from "@hono/node-server";
import { Hono } from "hono";
import { createApi } from "./kernel/api";
import { clientFiles } from "./kernel/clientFiles";
import { createGateway } from "./kernel/gateway";
import type { Service } from "./kernel/service";
import { folderStorage, memoryStorage } from "./kernel/storage";
import { World } from "./kernel/world";
import { SECTIONS } from "./sections";
import { readSettings, type Settings } from "./settings";

export interface RunningService {
  readonly service: Service;
  readonly origin: string;
  close(): Promise<void>;
}

/** Starts everything on one port; port 0 takes a free one. */
export async function startService(settings: Partial<Settings> = {}): Promise<RunningService> {
  const all = { ...readSettings({ DATA_DIR: "", PORT: "0" }), ...settings };
  const storage = all.dataDir ? folderStorage(all.dataDir) : memoryStorage();
  const stored = await storage.load();
  const world = stored ?? new World();
  const gateway = createGateway();
  const timers = new Set<NodeJS.Timeout>();

  const service: Service = {
    world,
    storage,
    settings: all,
    gateway,
    origin: "",
    now: () => Date.now(),
    after(delayMs, job) {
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
    changed: () => storage.changed(world),
  };

  const api = createApi(service);
  for (const section of SECTIONS) {
    section.endpoints?.(api);
    section.events?.(gateway, service);
  }
  const app = new Hono();
  app.route("/api", api.router);
  app.all("/api/*", (context) => context.json({ message: "Не найдено." }, 404));
  app.get("*", clientFiles(all.clientDir));

  const http = createAdaptorServer({ fetch: app.fetch }) as Server;
  gateway.attach(service, http);
  await listen(http, all);
  const { port } = http.address() as AddressInfo;
  const host = all.host === "0.0.0.0" || all.host === "::" ? "localhost" : all.host;
  service.origin = `http://${host.includes(":") ? `[${host}]` : host}:${port}`;

  return {
    service,
    origin: service.origin,
    async close() {
      for (const timer of timers) clearTimeout(timer);
      await gateway.close();
      await storage.close();
    },
  };
}

function listen(http: Server, { port, host }: Settings): Promise<void> {
  return new Promise((resolve, reject) => {
    http.once("error", reject);
    http.listen(port, host, resolve);
  });
}
