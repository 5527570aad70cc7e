import { homedir } from "node:os";
import { join } from "node:path";
import { CannotStart } from "./kernel/cannotStart";

export interface Settings {
  port: number;
  host: string;
  /** Empty: keep nothing. */
  dataDir: string;
  world: "demo" | "empty";
  /** The folder of the built client. */
  clientDir: string;
  /** Prints nothing, letters included. */
  quiet: boolean;
  /** How much work a password's hash takes: a power of two. */
  passwordCost: number;
  /** Addresses inside the service's own network that link previews may read all the same. */
  previewAddresses: string[];
}

export function readSettings(environment: NodeJS.ProcessEnv): Settings {
  const port = Number(environment.PORT ?? 4000);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) {
    throw new CannotStart(`PORT is not a port number: ${environment.PORT}`);
  }
  const world = environment.WORLD || "demo";
  if (world !== "demo" && world !== "empty") {
    throw new CannotStart(`WORLD is "demo" or "empty", not "${world}"`);
  }
  return {
    port,
    host: environment.HOST || "127.0.0.1",
    dataDir: environment.DATA_DIR ?? join(userDataDir(environment), "velmora"),
    world,
    clientDir: join(import.meta.dirname, "..", "dist"),
    quiet: false,
    passwordCost: 16_384,
    previewAddresses: [],
  };
}

function userDataDir(environment: NodeJS.ProcessEnv): string {
  if (process.platform === "win32" && environment.LOCALAPPDATA) return environment.LOCALAPPDATA;
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return environment.XDG_DATA_HOME || join(homedir(), ".local", "share");
}

/** Only this machine can reach the service. */
export function isLoopback(host: string): boolean {
  return host === "localhost" || host === "::1" || host.startsWith("127.");
}
