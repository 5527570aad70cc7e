import { randomBytes } from "node:crypto";
import type { Id } from "../../src/core/records";
import { hashPassword } from "../accounts/passwords";
import { isStaff, users } from "../accounts/users";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";
import { isLoopback } from "../settings";

export const DEMO_PASSWORD = "velmora-demo";
/** Everybody knows it, so a costly hash would only slow the start and every sign-in. */
const DEMO_HASH_COST = 2;

/** An account of the first world, with the password that the service itself has given it. */
interface DemoAccount {
  id: Id;
  userId: Id;
  passwordHash: string;
}

const demoAccounts = defineTable<DemoAccount>("demoAccounts");

export interface Credentials {
  email: string;
  password: string;
  isStaff: boolean;
  isBlocked: boolean;
  /** The key for an authenticator, when signing in takes a code. */
  secret: string | null;
}

/** Lets the start give the account a password. */
export function addDemoAccount(service: Service, userId: Id): void {
  demoAccounts(service).insert({ userId, passwordHash: "" });
}

/**
 * Sets the passwords of the demo accounts that nobody has changed: a known one while only this
 * machine can reach the service, else new ones at every start.
 */
export async function openDemoAccounts(service: Service): Promise<Credentials[]> {
  const known = isLoopback(service.settings.host);
  const opened = demoAccounts(service)
    .all()
    .map(async (account): Promise<Credentials[]> => {
      const user = users(service).get(account.userId);
      if (!user || user.passwordHash !== account.passwordHash) return [];
      const password = known ? DEMO_PASSWORD : randomBytes(9).toString("base64url");
      const hash = await hashPassword(
        password,
        known ? DEMO_HASH_COST : service.settings.passwordCost,
      );
      user.passwordHash = account.passwordHash = hash;
      const { email, block, twoFactorSecret: secret } = user;
      return [{ email, password, isStaff: isStaff(user), isBlocked: block !== null, secret }];
    });
  return (await Promise.all(opened)).flat();
}

/** A line for each, to be printed at the start. */
export function accountList(accounts: Credentials[]): string {
  return accounts
    .map(({ email, password, isStaff: staff, isBlocked, secret }) => {
      const notes = [staff && "(staff)", isBlocked && "(blocked)", secret && `(key ${secret})`];
      return `  ${[email, password, ...notes.filter(Boolean)].join("  ")}`;
    })
    .join("\n");
}
