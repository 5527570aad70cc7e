/*
 * Signs people in and looks after what proves who they are: passwords, email confirmation,
 * sessions and two-factor codes. Sign-in checks the password, then a block, then the code if one
 * is due, and only then calls `enter`, which registration uses too; it opens the session and notes
 * the address on the user. What is noted there decides in `needsCode` whether the next sign-in
 * asks for a code. Wherever a code is taken it goes through `spendCode`, which remembers on the
 * user the last step used.
 */
import type { Context } from "hono";
import { z } from "zod";
import type { AuthSession } from "../../src/core/records";
import type { Api } from "../kernel/api";
import { aShortText } from "../kernel/inputs";
import { addressOf, letterOrigin } from "../kernel/origins";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow, isOver, MINUTE_MS } from "../kernel/time";
import { pick } from "../kernel/world";
import { sendLetter } from "./letters";
import { dropLinkTokens, newLinkToken, redeemLinkToken } from "./linkTokens";
import { authenticatorUrl, newSecret, stepOfCode } from "./oneTimeCodes";
import { hashPassword, isPasswordOf } from "./passwords";
import {
  blockRefusal,
  clearCookies,
  endSession,
  endSessionsOf,
  openSession,
  renewSession,
  sessions,
} from "./sessions";
import { addUser, authUserOf, readName, userByEmail, users, usersNamed, type User } from "./users";

/** A confirmation link goes on succeeding, since clients may send it twice. */
const CONFIRMED_GRACE_MS = 10 * MINUTE_MS;

const text = z.string();
/**
 * Lowered before it is stored, because `userByEmail` lowers what it is asked for and then compares
 * exactly: an account kept with capitals would not be found.
 */
export const emailAddress = aShortText(254, "Укажите корректный email.")
  .toLowerCase()
  .pipe(z.email("Укажите корректный email."));
/**
 * A name of nothing but blanks or unseen signs has a length, yet `readName` makes "" of it, so it
 * is refused here.
 */
export const username = aShortText(
  32,
  "Имя пользователя не может быть длиннее 32 символов.",
).refine((name) => readName(name) !== "", "Укажите имя пользователя.");
/**
 * Asked only where a password is set. Sign-in takes text of any length, so a short one there
 * simply fails as a wrong password.
 */
export const newPassword = text.min(8, "Пароль должен быть не короче 8 символов.");

export const signIn = {
  endpoints({ open, signedIn }: Api): void {
    const credentials = { email: text, password: text, otp: text.optional() };
    open.post("/auth/login", credentials, async ({ service, context, body }) => {
      const user = userByEmail(service, body.email);
      if (!user || !(await isPasswordOf(user, body.password))) {
        throw refuse.input("Неверный email или пароль.");
      }
      // Looked at after the password, so that only someone who knows it learns of the block and
      // its reason, or that a code is needed.
      const blocked = blockRefusal(service, user);
      if (blocked) throw blocked;
      if (needsCode(user, context)) {
        // Nothing is kept of this attempt: the client sends email and password once more, now with
        // `otp`.
        if (!body.otp) throw refuse.input("OTP_REQUIRED");
        spendCode(service, user, user.twoFactorSecret, body.otp);
      }
      enter(service, context, user);
    });

    const application = {
      email: emailAddress,
      username,
      password: newPassword,
      referralCode: text.optional(),
    };
    open.post("/auth/register", application, async ({ service, context, body }) => {
      // Hashing is the slow, awaited step and so comes first. From `refuseTaken` to `addUser`
      // nothing is awaited, so no second registration can take the same email or name in between.
      const passwordHash = await hashPassword(body.password, service.settings.passwordCost);
      refuseTaken(service, body);
      // A code that nobody has, or none at all, finds no inviter; the account is then opened with
      // `referredBy` null instead of being refused.
      const inviter = users(service).find((user) => user.referralCode === body.referralCode);
      const user = addUser(service, {
        email: body.email,
        username: body.username,
        passwordHash,
        referredBy: inviter?.id ?? null,
        // Somebody has to look after a service that starts without people.
        staff: users(service).all().length === 0,
      });
      sendConfirmation(service, context, user);
      enter(service, context, user);
    });

    open.post("/auth/refresh", ({ service, context }) => renewSession(service, context));
    open.post("/auth/logout", ({ service, context }) => {
      endSession(service, context);
      clearCookies(context);
    });
    signedIn.get("/auth/me", ({ service, user }) => authUserOf(service, user));

    open.get("/auth/verify-email", ({ service, query }) => {
      const user = redeemLinkToken(service, query("token") ?? "", "email", CONFIRMED_GRACE_MS);
      // Opening the link again within the grace time keeps the moment of the first confirmation.
      user.emailVerifiedAt ??= isoNow(service);
      service.changed();
    });
    signedIn.post("/auth/verify-email/resend", ({ service, context, user }) => {
      const alreadyVerified = user.emailVerifiedAt !== null;
      if (!alreadyVerified) sendConfirmation(service, context, user);
      return { alreadyVerified, sent: !alreadyVerified };
    });

    open.post("/auth/password/reset-request", { email: text }, ({ service, context, body }) => {
      const user = userByEmail(service, body.email);
      // An unknown email is not refused: the call ends with nothing returned, just as for a known
      // one.
      if (!user) return;
      // The letters before it may lie about anywhere.
      dropLinkTokens(service, user.id, "password");
      // The new token is made while the letter is put together, so after the drop above; the other
      // way round it would go with the old ones.
      sendLetter(service, {
        to: user.email,
        subject: "Восстановление доступа к Velmora",
        text: "Чтобы задать новый пароль, откройте ссылку. Она действует один час.",
        link: `${letterOrigin(service, context)}/reset-password?token=${newLinkToken(service, user, "password")}`,
      });
    });
    const reset = { token: text, password: newPassword };
    open.post("/auth/password/reset", reset, async ({ service, body }) => {
      // Hashed before the token is redeemed: if hashing fails, the link has not been touched. What
      // follows runs without a pause up to the end of the sessions.
      const passwordHash = await hashPassword(body.password, service.settings.passwordCost);
      const user = redeemLinkToken(service, body.token, "password");
      user.passwordHash = passwordHash;
      dropLinkTokens(service, user.id, "password");
      // Whoever came in with the old password is put out everywhere. No session is opened here, so
      // the user signs in anew, with a code if one is due.
      endSessionsOf(service, user.id);
    });

    // Sessions that are over are left out and the one used last comes first. `current` compares
    // objects, not ids, so the call's `session` must be the very row of the table.
    signedIn.get("/auth/sessions", ({ service, user, session: current }): AuthSession[] =>
      sessions(service)
        .filter((one) => one.userId === user.id && !isOver(service, one.expiresAt))
        .toSorted((a, b) => b.lastUsedAt.localeCompare(a.lastUsedAt))
        .map((one) => ({
          ...pick(one, "id", "userAgent", "ipAddress", "lastUsedAt", "createdAt", "expiresAt"),
          current: one === current,
        })),
    );

    signedIn.post("/auth/2fa/setup", ({ user }) => {
      if (user.twoFactorSecret) throw refuse.conflict("Двухфакторная защита уже включена.");
      // Asking again replaces the pending secret, so only the one shown last can be confirmed.
      // Sign-in goes on without codes until then, since it looks at `twoFactorSecret` alone.
      const secret = (user.twoFactorPending = newSecret());
      // A new secret starts with no step spent. The refusal above matters here: with protection
      // on, this reset would let a used code of the active secret pass again.
      user.twoFactorStep = undefined;
      return { secret, otpauthUrl: authenticatorUrl(secret, user.email) };
    });
    signedIn.post("/auth/2fa/verify", { otp: text }, ({ service, user, session, body }) => {
      // Without a setup before it the pending secret is null, and `spendCode` refuses whatever
      // code is sent.
      spendCode(service, user, user.twoFactorPending, body.otp);
      user.twoFactorSecret = user.twoFactorPending;
      user.twoFactorPending = null;
      // Addresses known from before protection was on are forgotten; only the one confirming now
      // may later go without a code.
      user.knownAddresses = [session.ipAddress];
    });
    signedIn.post("/auth/2fa/disable", { otp: text }, ({ service, user, body }) => {
      // Being signed in is not enough to switch protection off: it takes a fresh code, not the one
      // used to sign in.
      spendCode(service, user, user.twoFactorSecret, body.otp);
      user.twoFactorSecret = null;
    });
  },
};

/**
 * Checks only what is given in `wanted`. `but` is the account being changed, whose own email and
 * name don't stand in its way.
 */
export function refuseTaken(
  service: Service,
  wanted: { email?: string; username?: string },
  but?: User,
): void {
  const { email, username: name } = wanted;
  const holder = email && userByEmail(service, email);
  if (holder && holder !== but) throw refuse.conflict("Этот email уже зарегистрирован.");
  // Who has borne a name so far keeps it.
  const isNew = name && name !== but?.username;
  // Names are compared as they read: if one user is "Ada", another can't become "ADA", but she
  // herself may.
  if (isNew && usersNamed(service, name).some((user) => user !== but)) {
    throw refuse.conflict("Это имя пользователя уже занято.");
  }
}

export function sendConfirmation(service: Service, context: Context, user: User): void {
  sendLetter(service, {
    to: user.email,
    subject: "Подтвердите адрес для Velmora",
    text: "Чтобы подтвердить адрес, откройте ссылку.",
    link: `${letterOrigin(service, context)}/verify-email?token=${newLinkToken(service, user, "email")}`,
  });
}

/**
 * Without a secret no code is asked. In mode "always" one is asked at each sign-in, otherwise only
 * from an address where the account has not been signed in.
 */
function needsCode(user: User, context: Context): boolean {
  if (!user.twoFactorSecret) return false;
  return user.twoFactorMode === "always" || !user.knownAddresses.includes(addressOf(context));
}

/** A code works once: whoever has seen it typed can do nothing with it. */
function spendCode(service: Service, user: User, secret: string | null, code: string): void {
  const step = secret && stepOfCode(code, secret, service.now());
  // With step 100 taken, codes of steps 100 and 99 are refused; one of step 101 passes and becomes
  // the new mark. A missing secret ends here too.
  if (!step || step <= (user.twoFactorStep ?? 0)) throw refuse.input("OTP_INVALID");
  user.twoFactorStep = step;
}

/**
 * Checks nothing itself: callers must be done with password, block and code. The address is added
 * after the code was taken, so a failed attempt never makes it known.
 */
function enter(service: Service, context: Context, user: User): void {
  const { ipAddress, userAgent } = openSession(service, context, user);
  user.lastSignIn = { ipAddress, userAgent };
  if (!user.knownAddresses.includes(ipAddress)) user.knownAddresses.push(ipAddress);
}
