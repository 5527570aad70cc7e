import type { IncomingMessage } from "node:http";
import type { Context } from "hono";
import { cors } from "hono/cors";
import { isLoopback } from "../settings";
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
  return isOwnName(origin) ? origin : service.origin;
}

/**
 * Whether whoever sits at this machine asks, and for the machine itself: the public name of a proxy leads
 * here too, and any site can let its own name do so, to read along in the browser of its visitors.
 */
export function isAskedHere(context: Context): boolean {
  return isLoopback(addressOf(context)) && isOwnName(`http://${context.req.header("host")}`);
}

export function addressOf(context: Context): string {
  const { incoming } = context.env as { incoming?: IncomingMessage };
  // A socket for both families writes IPv4 addresses in the longer form.
  return incoming?.socket.remoteAddress?.replace(/^::ffff:/, "") ?? "";
}

function isOwnName(origin: string): boolean {
  return /^https?:\/\/(localhost|127(\.\d+){3}|\[::1\])(:\d+)?$/.test(origin);
}

/** Browsers let any page open a socket with the user's cookies, so the service looks where it comes from. */
export function isTrustedOrigin(origin: string | undefined, host: string | undefined): boolean {
  if (!origin || SHELL_ORIGINS.includes(origin)) return true;
  return origin === `http://${host}` || origin === `https://${host}`;
}
