/*
 * Makes and checks the tokens that links in letters carry. newLinkToken hands out the token itself
 * once and stores its hash; redeemLinkToken hashes what comes back, looks for that row and returns
 * the user. A row is bound to a purpose and an address, and it ends by time or by dropLinkTokens.
 */
import type { Id } from "../../src/core/records";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { DAY_MS, HOUR_MS } from "../kernel/time";
import { defineTable } from "../kernel/world";
import { hashOf, newToken } from "./tokens";
import { users, type User } from "./users";

const LIFETIME_MS = { email: 7 * DAY_MS, password: HOUR_MS };

/** What a link in a letter carries, as a hash. */
interface LinkToken {
  id: Id;
  userId: Id;
  purpose: keyof typeof LIFETIME_MS;
  /** The address the letter went to. */
  email: string;
  hash: string;
  until: number;
}

const linkTokens = defineTable<LinkToken>("linkTokens");

export function newLinkToken(service: Service, user: User, purpose: LinkToken["purpose"]): string {
  const now = service.now();
  const token = newToken();
  // Expired rows are swept out here, whoever they belong to, so the table doesn't grow with unused
  // links.
  linkTokens(service).deleteWhere((row) => row.until <= now);
  linkTokens(service).insert({
    userId: user.id,
    purpose,
    email: user.email,
    hash: hashOf(token),
    until: now + LIFETIME_MS[purpose],
  });
  return token;
}

/** Whose token it is; it goes on working for as long as `graceMs`. */
export function redeemLinkToken(
  service: Service,
  token: string,
  purpose: LinkToken["purpose"],
  graceMs = 0,
): User {
  const now = service.now();
  const hash = hashOf(token);
  const row = linkTokens(service).find((one) => one.hash === hash);
  const user = row && users(service).get(row.userId);
  // A link sent to an address the user has since changed fails here, even within its time.
  const good = user && row.purpose === purpose && row.email === user.email && row.until > now;
  if (!good) throw refuse.input("Ссылка недействительна или устарела.");
  // With a graceMs of 0 the row ends now, and the next try fails on until > now. With 60,000 it
  // works for another minute at most; the minimum keeps repeated use from prolonging it.
  row.until = Math.min(row.until, now + graceMs);
  return user;
}

/** Those for one purpose, or all. */
export function dropLinkTokens(service: Service, userId: Id, purpose?: LinkToken["purpose"]): void {
  linkTokens(service).deleteWhere(
    (row) => row.userId === userId && (!purpose || row.purpose === purpose),
  );
}
