import { createHash, randomBytes } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Context } from "hono";
import type { Id, Time } from "../../src/core/records";
import { refuse, Refusal } from "../kernel/refusal";
import { isoTime, type Service } from "../kernel/service";
import { defineTable } from "../kernel/world";
import { users, type User } from "./users";

const SESSION_SECONDS = 15 * 60;
const REFRESH_SECONDS = 30 * 24 * 3600;
/** Clients renew several times at once; the cookies just replaced stay good for as long as this. */
const REPLACED_GRACE_MS = 60_000;

/** A signed-in device. Only hashes of its tokens are kept. */
export interface Session {
  id: Id;
  userId: Id;
  userAgent: string;
  ipAddress: string;
  createdAt: Time;
  lastUsedAt: Time;
  /** When the refresh token ends. */
  expiresAt: Time;
  tokens: Token[];
}
interface Token {
  kind: "session" | "refresh";
  hash: string;
  until: number;
}

export const sessions = defineTable<Session>("sessions");

export interface SignedInCaller {
  user: User;
  session: Session;
}

export function openSession(service: Service, context: Context, user: User): Session {
  const now = service.now();
  const session = sessions(service.world).insert({
    userId: user.id,
    userAgent: context.req.header("user-agent") ?? "",
    ipAddress: addressOf(context),
    createdAt: isoTime(now),
    lastUsedAt: isoTime(now),
    expiresAt: isoTime(now),
    tokens: [],
  });
  issueTokens(service, context, session);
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
  issueTokens(service, context, caller.session);
}

export function endSession(service: Service, context: Context): void {
  const cookies = context.req.header("cookie");
  const caller = findCaller(service, cookies, "session") ?? findCaller(service, cookies, "refresh");
  clearCookies(context);
  if (!caller) return;
  sessions(service.world).delete(caller.session.id);
  service.gateway.disconnect(caller.user.id, caller.session.id);
}

export function endSessionsOf(service: Service, userId: Id, but?: Id): void {
  for (const session of sessions(service.world).filter((s) => s.userId === userId)) {
    if (session.id === but) continue;
    sessions(service.world).delete(session.id);
    service.gateway.disconnect(userId, session.id);
  }
}

export function requireSession(service: Service, context: Context): SignedInCaller {
  const caller = findCaller(service, context.req.header("cookie"), "session");
  if (!caller) throw refuse.unauthorized();
  const refusal = blockRefusal(service, caller.user);
  if (refusal) throw refusal;
  caller.session.lastUsedAt = isoTime(service.now());
  return caller;
}

/** The gateway goes by the refresh cookie, and only for pages of the service itself. */
export function sessionOfHandshake(
  service: Service,
  request: IncomingMessage,
): SignedInCaller | null {
  const { origin, host, cookie } = request.headers;
  if (origin && origin !== `http://${host}` && origin !== `https://${host}`) return null;
  const caller = findCaller(service, cookie, "refresh");
  return caller && !blockRefusal(service, caller.user) ? caller : null;
}

export function blockRefusal(service: Service, user: User): Refusal | null {
  if (!user.block) return null;
  if (user.block.until && Date.parse(user.block.until) <= service.now()) return null;
  const reason = user.block.reason ? ` Причина: ${user.block.reason}` : "";
  return new Refusal(403, `Учётная запись заблокирована.${reason}`);
}

export function addressOf(context: Context): string {
  const { incoming } = context.env as { incoming?: IncomingMessage };
  return incoming?.socket.remoteAddress ?? "";
}

function findCaller(
  service: Service,
  cookies: string | undefined,
  kind: Token["kind"],
): SignedInCaller | null {
  const token = cookieValue(cookies, kind);
  if (!token) return null;
  const hash = hashOf(token);
  const now = service.now();
  const session = sessions(service.world).find((candidate) =>
    candidate.tokens.some((t) => t.kind === kind && t.hash === hash && t.until > now),
  );
  const user = session && users(service.world).get(session.userId);
  return session && user ? { user, session } : null;
}

function issueTokens(service: Service, context: Context, session: Session): void {
  const now = service.now();
  const kept = session.tokens
    .filter((token) => token.until > now)
    .map((token) => ({ ...token, until: Math.min(token.until, now + REPLACED_GRACE_MS) }));
  const issue = (kind: Token["kind"], seconds: number): Token => {
    const token = randomBytes(32).toString("hex");
    setCookie(context, kind, token, seconds, "; HttpOnly");
    return { kind, hash: hashOf(token), until: now + seconds * 1000 };
  };
  session.tokens = [...kept, issue("session", SESSION_SECONDS), issue("refresh", REFRESH_SECONDS)];
  session.lastUsedAt = isoTime(now);
  session.expiresAt = isoTime(now + REFRESH_SECONDS * 1000);
  setCookie(context, "csrf_token", randomBytes(16).toString("hex"), REFRESH_SECONDS, "");
}

function clearCookies(context: Context): void {
  for (const name of ["session", "refresh", "csrf_token"]) setCookie(context, name, "", 0, "");
}

function setCookie(context: Context, name: string, value: string, age: number, more: string): void {
  const cookie = `${name}=${value}; Path=/; Max-Age=${age}; SameSite=Lax${more}`;
  context.header("Set-Cookie", cookie, { append: true });
}

function cookieValue(cookies: string | undefined, name: string): string | undefined {
  return cookies
    ?.split(/;\s*/)
    .find((cookie) => cookie.startsWith(`${name}=`))
    ?.slice(name.length + 1);
}

function hashOf(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}
