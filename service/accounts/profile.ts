/*
 * Lets signed-in users change, illustrate and delete their own account, and look at the profiles
 * of others. The handlers work on the user's row itself, so an assignment to a field is the
 * change, and checks that may refuse have to come before it. What leaves the service is put
 * together by authUserOf, summaryOf or a pick of named fields, never by handing out the row.
 * Changes of password or account also end sessions and drop the links sent by letter.
 */
import { z } from "zod";
import type { AuthUser, UserProfile } from "../../src/core/records";
import { guildsOf } from "../guilds/rows";
import type { Api } from "../kernel/api";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { deleteUpload, isGif, PICTURE_LIMIT, readPicture, storePicture } from "../kernel/uploads";
import { pick } from "../kernel/world";
import { friendIds } from "./friends";
import { dropLinkTokens } from "./linkTokens";
import { hashPassword, isPasswordOf } from "./passwords";
import { clearCookies, endSessionsOf } from "./sessions";
import { emailAddress, newPassword, refuseTaken, sendConfirmation, username } from "./signIn";
import { hasPremium, hasPro } from "./tiers";
import { authUserOf, summaryOf, users, type User } from "./users";

/**
 * The id comes from a fixed set, while emoji and label are free text within their limits. Lengths
 * count UTF-16 units, so one joined emoji takes several of the 32.
 */
const mood = z.object({
  id: z.enum(["win", "aggressive", "indifferent", "shoot", "cry", "custom"]),
  emoji: z.string().max(32),
  label: z.string().max(100),
});

export const profile = {
  endpoints({ signedIn }: Api): void {
    // A field left out stays as it is; null, where allowed, clears it.
    const changes = {
      username: username.optional(),
      email: emailAddress.optional(),
      preferredTag: z.string().trim().nullable().optional(),
      mood: mood.nullable().optional(),
      showProTag: z.boolean().optional(),
      lastSeenVisibility: z.enum(["datetime", "date", "hidden"]).optional(),
      twoFactorMode: z.enum(["always", "ip_change"]).optional(),
    };
    signedIn.patch("/users/me", changes, ({ service, context, user, body }) => {
      // Taken before any change, because the row is changed in place and would otherwise be
      // compared with itself.
      const before = authUserOf(service, user);
      // These two need more than copying: the tag has to belong to a guild, and a new address has
      // to be confirmed.
      const { preferredTag, email, ...rest } = body;
      refuseTaken(service, body, user);
      // May refuse, so it runs before the other fields are written; a forbidden tag then leaves
      // the name and the rest unchanged.
      if (preferredTag !== undefined) chooseTag(service, user, preferredTag);
      Object.assign(user, rest);
      // Sending the present address again neither loses its confirmation nor causes a letter.
      if (email && email !== user.email) {
        Object.assign(user, { email, emailVerifiedAt: null });
        sendConfirmation(service, context, user);
      }
      return changedFields(before, authUserOf(service, user));
    });

    signedIn.post("/users/me/avatar", async (call) => {
      const { service, user } = call;
      const { file } = await readPicture(call, PICTURE_LIMIT, () => {});
      // The tiers matter for GIFs alone; either of the two is enough.
      if ((await isGif(file)) && !hasPremium(service, user) && !hasPro(service, user)) {
        throw refuse.right("GIF-аватар доступен только с подпиской Premium или PRO.");
      }
      return { avatar: (user.avatar = await storePicture(service, file)) };
    });
    signedIn.post("/users/me/cover", async (call) => {
      const { service, user } = call;
      const { file } = await readPicture(call, PICTURE_LIMIT, () => {});
      // No tier is asked here, so this is refused as wrong input rather than as a missing right.
      if (await isGif(file)) {
        throw refuse.input("GIF-обложка профиля не поддерживается. Используйте PNG или JPG.");
      }
      return { cover: (user.cover = await storePicture(service, file)) };
    });

    const passwords = { currentPassword: z.string(), newPassword };
    signedIn.patch("/users/me/password", passwords, async ({ service, user, session, body }) => {
      // Done before the check, so a wrong current password costs a hashing as well.
      const passwordHash = await hashPassword(body.newPassword, service.settings.passwordCost);
      // Comes last: by a letter the password may be replaced meanwhile.
      if (!(await isPasswordOf(user, body.currentPassword))) {
        throw refuse.input("Текущий пароль указан неверно.");
      }
      user.passwordHash = passwordHash;
      // A reset link sent earlier could otherwise still replace the new password.
      dropLinkTokens(service, user.id, "password");
      endSessionsOf(service, user.id, session.id);
    });

    signedIn.delete("/users/me", async ({ service, context, user }) => {
      service.releaseAccount(user.id);
      // No session is excepted here, so the caller's own ends too.
      endSessionsOf(service, user.id);
      clearCookies(context);
      dropLinkTokens(service, user.id);
      users(service).delete(user.id);
      // The row has left the table, but the object still knows its paths. Nothing is awaited
      // before this step, so other requests don't meet a half-deleted account.
      await Promise.all([user.avatar, user.cover].map((path) => deleteUpload(service, path)));
    });

    signedIn.get("/users/me/referrals", ({ service, user }) => {
      // Counted from the rows at each request, so invited people who delete their account drop out
      // of the number.
      const invited = users(service)
        .filter((one) => one.referredBy === user.id)
        .map((one) => summaryOf(service, one));
      return { code: user.referralCode, count: invited.length, invited };
    });

    signedIn.get("/users/:id", ({ service, id }): UserProfile => {
      const user = found(users(service).get(id("id")));
      // Fields are named one by one: spreading the row would give away the email and the wallet
      // balance.
      return {
        ...summaryOf(service, user),
        ...pick(user, "coinsBalance", "experiencePoints"),
        friendsCount: friendIds(service, user.id).length,
        serversCount: guildsOf(service, user.id).length,
      };
    });
    signedIn.get("/users/:id/mutuals", ({ service, id }) => {
      const user = found(users(service).get(id("id")));
      return {
        totalFriendsCount: friendIds(service, user.id).length,
        totalGuildsCount: guildsOf(service, user.id).length,
      };
    });
  },
};

/** The tag of one of the user's guilds; one chosen earlier stays when the guild is gone. */
function chooseTag(service: Service, user: User, tag: string | null): void {
  // "abc" becomes "ABC"; both null and an empty text become null, which clears the tag.
  const wanted = tag?.toUpperCase() || null;
  // Returns before the guilds are asked, which is what keeps a tag, with its colour, after its
  // guild is gone.
  if (wanted && wanted === user.preferredTag) return;
  // With wanted null this finds nothing: a guild without a tag gives undefined here, which is not
  // null. The colour below is then cleared as well.
  const guild = guildsOf(service, user.id).find(({ tag: own }) => own?.toUpperCase() === wanted);
  if (wanted && !guild) throw refuse.input("Этот тег вам недоступен.");
  user.preferredTag = wanted;
  user.preferredTagColor = guild?.tagColor ?? null;
}

/**
 * Compares with !==, so objects count as changed when they are new ones: the same mood sent again
 * is answered again. From "Анна" to "Аня" with all else equal, the result is just the username.
 */
function changedFields(before: AuthUser, after: AuthUser): Partial<AuthUser> {
  const old = new Map<string, unknown>(Object.entries(before));
  return Object.fromEntries(Object.entries(after).filter(([key, value]) => value !== old.get(key)));
}
