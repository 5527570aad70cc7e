import { randomBytes } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Context } from "hono";
import type { Id, Time } from "../../src/core/records";
import { addressOf, isTrustedOrigin } from "../kernel/origins";
import { refuse, Refusal } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { DAY_MS, MINUTE_MS, isoNow, isoTime, isOver } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { hashOf, newToken } from "./tokens";
import { users, type User } from "./users";

const LIFETIME_MS = { session: 15 * MINUTE_MS, refresh: 30 * DAY_MS };
/**
 * Clients renew several times at once; the cookies just replaced stay good for as long as this, and beyond it until
 * newer ones were used: the answer that carried those may have been lost with the line.
 */
const REPLACED_GRACE_MS = MINUTE_MS;
/** More renewals than this are never on their way at once. Signing in and renewing go on when the world is full. */
const MOST_TICKETS = 100;
const LONGEST_AGENT = 500;

/** A signed-in device. */
export interface Session {
  id: Id;
  userId: Id;
  userAgent: string;
  ipAddress: string;
  createdAt: Time;
  lastUsedAt: Time;
  expiresAt: Time;
  tickets: Ticket[];
}

/** The two cookies handed out at one time, as hashes. */
interface Ticket {
  session: string;
  refresh: string;
  issuedAt: number;
  /** Set once newer cookies have replaced these. */
  replacedAt: number | null;
  /** The device has these cookies for certain. */
  isUsed?: boolean;
}

export const sessions = defineTable<Session>("sessions");

export interface SignedInCaller {
  user: User;
  session: Session;
}

export function openSession(service: Service, context: Context, user: User): Session {
  const now = isoNow(service);
  // The browser keeps one set of cookies, so the session it had before is lost to it.
  endSession(service, context);
  sessions(service).deleteWhere((session) => session.expiresAt <= now);
  const session = sessions(service).insert({
    userId: user.id,
    userAgent: context.req.header("user-agent")?.slice(0, LONGEST_AGENT) ?? "",
    ipAddress: addressOf(context),
    createdAt: now,
    lastUsedAt: now,
    expiresAt: now,
    tickets: [],
  });
  issueTicket(service, context, session);
  return session;
}

/** Renews all cookies; refuses when the session is lost. */
export function renewSession(service: Service, context: Context): void {
  const caller = findCaller(service, context.req.header("cookie"), "refresh");
  if (!caller) {
    // A stale cookie would make the client ask again and again.
    clearCookies(context);
    throw refuse.unauthorized();
  }
  const refusal = blockRefusal(service, caller.user);
  if (refusal) throw refusal;
  caller.ticket.replacedAt ??= service.now();
  issueTicket(service, context, caller.session);
}

export function endSession(service: Service, context: Context): void {
  const cookies = context.req.header("cookie");
  const caller = findCaller(service, cookies, "session") ?? findCaller(service, cookies, "refresh");
  if (!caller) return;
  sessions(service).delete(caller.session.id);
  service.gateway.disconnect(caller.user.id, caller.session.id);
}

export function endSessionsOf(service: Service, userId: Id, but?: Id): void {
  for (const session of sessions(service).filter((s) => s.userId === userId)) {
    if (session.id === but) continue;
    sessions(service).delete(session.id);
    service.gateway.disconnect(userId, session.id);
  }
}

/** To be asked again after whatever takes time: then the cookies may be old, and only the session itself counts. */
export function requireSession(service: Service, context: Context): SignedInCaller {
  const known = context.get("session") as Session | undefined;
  const session = known
    ? sessions(service).get(known.id)
    : findCaller(service, context.req.header("cookie"), "session")?.session;
  const user = session && users(service).get(session.userId);
  if (!user) throw refuse.unauthorized();
  const refusal = blockRefusal(service, user);
  if (refusal) throw refusal;
  context.set("session", session);
  session.lastUsedAt = isoNow(service);
  return { user, session };
}

/** The gateway goes by the refresh cookie, and only for pages of the service itself or those named. */
export function sessionOfHandshake(
  service: Service,
  request: IncomingMessage,
  pages?: ReadonlySet<string>,
): SignedInCaller | null {
  const { origin, host, cookie } = request.headers;
  if (!isTrustedOrigin(origin, host) && !pages?.has(origin!)) return null;
  const caller = findCaller(service, cookie, "refresh");
  return caller && !blockRefusal(service, caller.user) ? caller : null;
}

export function blockRefusal(service: Service, user: User): Refusal | null {
  if (!user.block || isOver(service, user.block.until)) return null;
  const reason = user.block.reason ? ` Причина: ${user.block.reason}` : "";
  return new Refusal(403, `Учётная запись заблокирована.${reason}`);
}

/** When the cookie "session" that the device holds ends. */
export function sessionCookieEnd(session: Session): number {
  return (session.tickets.at(-1)?.issuedAt ?? 0) + LIFETIME_MS.session;
}

function findCaller(
  service: Service,
  cookies: string | undefined,
  kind: "session" | "refresh",
): (SignedInCaller & { ticket: Ticket }) | null {
  const token = cookieValue(cookies, kind);
  if (!token) return null;
  const hash = hashOf(token);
  const now = service.now();
  for (const session of sessions(service).all()) {
    const ticket = session.tickets.find((one) => one[kind] === hash);
    if (!ticket || !isGood(ticket, session, kind, now)) continue;
    const user = users(service).get(session.userId);
    if (!user) continue;
    ticket.isUsed = true;
    return { user, session, ticket };
  }
  return null;
}

function isGood(
  ticket: Ticket,
  { tickets }: Pick<Session, "tickets">,
  kind: "session" | "refresh",
  now: number,
): boolean {
  const isOver = ticket.replacedAt !== null && now >= ticket.replacedAt + REPLACED_GRACE_MS;
  const newer = tickets.slice(tickets.indexOf(ticket) + 1);
  if (isOver && newer.some(({ isUsed }) => isUsed)) return false;
  return now < ticket.issuedAt + LIFETIME_MS[kind];
}

function issueTicket(service: Service, context: Context, session: Session): void {
  const now = service.now();
  for (const ticket of session.tickets) {
    // Of several renewals at once the browser may keep the cookies of any, so none ends another.
    if (ticket.issuedAt + REPLACED_GRACE_MS <= now) ticket.replacedAt ??= now;
  }
  session.tickets = session.tickets
    .filter((ticket) => isGood(ticket, session, "refresh", now))
    .slice(-MOST_TICKETS);
  const issue = (kind: "session" | "refresh"): string => {
    const token = newToken();
    setCookie(context, kind, token, LIFETIME_MS[kind], "; HttpOnly");
    return hashOf(token);
  };
  session.tickets.push({
    session: issue("session"),
    refresh: issue("refresh"),
    issuedAt: now,
    replacedAt: null,
  });
  session.lastUsedAt = isoTime(now);
  session.expiresAt = isoTime(now + LIFETIME_MS.refresh);
  setCookie(context, "csrf_token", randomBytes(16).toString("hex"), LIFETIME_MS.refresh, "");
}

export function clearCookies(context: Context): void {
  for (const name of ["session", "refresh", "csrf_token"]) setCookie(context, name, "", 0, "");
}

function setCookie(
  context: Context,
  name: string,
  value: string,
  lifetimeMs: number,
  more: string,
): void {
  const cookie = `${name}=${value}; Path=/; Max-Age=${lifetimeMs / 1000}; SameSite=Lax${more}`;
  context.header("Set-Cookie", cookie, { append: true });
}

function cookieValue(cookies: string | undefined, name: string): string | undefined {
  return cookies
    ?.split(/;\s*/)
    .find((cookie) => cookie.startsWith(`${name}=`))
    ?.slice(name.length + 1);
}
