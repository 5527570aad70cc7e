import type { Context } from "hono";
import { cors } from "hono/cors";

/** Where the page stands when the mobile app carries it along instead of loading it from here. */
const SHELL_ORIGINS = ["http://localhost", "https://localhost"];

export const allowShells = cors({
  origin: SHELL_ORIGINS,
  credentials: true,
  allowHeaders: ["Content-Type", "X-CSRF-Token"],
  allowMethods: ["GET", "POST", "PATCH", "DELETE"],
});

/**
 * The address under which the client is open. Cookies belong to its name, so whoever leaves for a while
 * has to come back there. A shell's page has none: it finds the service under the name that it asks.
 */
export function pageOrigin(context: Context): string {
  const { origin, host } = context.req.header();
  return origin && !SHELL_ORIGINS.includes(origin) ? origin : `http://${host}`;
}

/** Browsers let any page open a socket with the user's cookies, so the service looks where it comes from. */
export function isTrustedOrigin(origin: string | undefined, host: string | undefined): boolean {
  if (!origin || SHELL_ORIGINS.includes(origin)) return true;
  return origin === `http://${host}` || origin === `https://${host}`;
}
