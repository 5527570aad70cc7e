import type { Context } from "hono";
import { cors } from "hono/cors";
import type { Service } from "./service";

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

/**
 * The address for links in letters. Of what a request names as its own address only the names of this
 * machine count: with any other, somebody could have a link to his own site sent to others.
 */
export function letterOrigin(service: Service, context: Context): string {
  const origin = pageOrigin(context);
  const isHere = /^https?:\/\/(localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/.test(origin);
  return isHere ? origin : service.origin;
}

/** Browsers let any page open a socket with the user's cookies, so the service looks where it comes from. */
export function isTrustedOrigin(origin: string | undefined, host: string | undefined): boolean {
  if (!origin || SHELL_ORIGINS.includes(origin)) return true;
  return origin === `http://${host}` || origin === `https://${host}`;
}
