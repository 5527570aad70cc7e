import type * as accountRequests from "../api/account";
import type { ProfileChanges } from "../api/account";
import { newestInTurn } from "../api/newestInTurn";
import { isRefused } from "../api/refusal";
import { signInSignal } from "../api/signInSignal";
import type { Clock } from "../clock";
import type { AuthUser, UserStatus } from "../records";
import { normalizeTag, preferredTagChoice } from "./preferredTag";

interface Dependencies {
  account: Pick<
    typeof accountRequests,
    "updateStatus" | "updateProfile" | "uploadAvatar" | "uploadCover"
  >;
  currentUser: () => AuthUser | null;
  mergeUser: (changes: Partial<AuthUser>) => void;
  clock: Clock;
}

/** What the signed-in user changes in the own record. */
export interface ProfileChangers {
  /** Shown at once, taken back when the service refuses. */
  setStatus: (status: UserStatus) => Promise<void>;
  /** Gives the changed fields, or null when nobody is signed in. The signal takes them back, here and below. */
  updateProfile: (
    changes: ProfileChanges,
    signal?: AbortSignal,
  ) => Promise<Partial<AuthUser> | null>;
  updateAvatar: (file: Blob, signal?: AbortSignal) => Promise<Partial<AuthUser> | null>;
  updateCover: (file: Blob, signal?: AbortSignal) => Promise<Partial<AuthUser> | null>;
}

export interface StatusNews {
  /** The service tells of the user's status. What he is choosing now stays. */
  hearStatus: (status: UserStatus) => void;
  isChoosingStatus: () => boolean;
}

export function profileChanges({
  account,
  currentUser,
  mergeUser,
  clock,
}: Dependencies): ProfileChangers & StatusNews {
  /** While a chosen status is on its way: the one that the service has. */
  let choosing: { signIn: AbortSignal; taken: AuthUser["status"] } | null = null;
  const sendStatus = newestInTurn(async (status: UserStatus, signal) => {
    const own = choosing!;
    const before = own.taken;
    const reply = await account.updateStatus(status, signal);
    // What was told meanwhile is newer: another device may have chosen since.
    if (own.taken === before) own.taken = reply.status ?? status;
  }, clock);

  /** `sent` is true from now on, also where the reply doesn't name it. */
  async function mergeReply(
    reply: Promise<Partial<AuthUser>>,
    sent: Partial<AuthUser> = {},
  ): Promise<Partial<AuthUser>> {
    const changes = await reply;
    mergeUser({ ...sent, ...changes });
    return changes;
  }

  /** Until the service has answered, the choice is kept: the next load sends it again. */
  async function withTagKept<T>(tag: string | null | undefined, reply: Promise<T>): Promise<T> {
    if (tag === undefined) return reply;
    const chosen = normalizeTag(tag);
    if (chosen) preferredTagChoice.write(chosen);
    else preferredTagChoice.remove();
    const forget = (): void => {
      if (preferredTagChoice.read() === chosen) preferredTagChoice.remove();
    };
    try {
      const answer = await reply;
      forget();
      return answer;
    } catch (refusal) {
      if (isRefused(refusal)) forget();
      throw refusal;
    }
  }

  return {
    async setStatus(status) {
      const user = currentUser();
      if (!user) return;
      const signIn = signInSignal();
      if (choosing?.signIn !== signIn) choosing = { signIn, taken: user.status };
      const own = choosing;
      mergeUser({ status });
      try {
        await sendStatus(status);
      } finally {
        if (choosing === own) {
          choosing = null;
          if (!signIn.aborted) mergeUser({ status: own.taken });
        }
      }
    },
    hearStatus(status) {
      if (choosing && !choosing.signIn.aborted) choosing.taken = status;
      else mergeUser({ status });
    },
    isChoosingStatus: () => choosing?.signIn.aborted === false,
    async updateProfile(...sent) {
      if (!currentUser()) return null;
      const [changes] = sent;
      const reply = withTagKept(changes.preferredTag, account.updateProfile(...sent));
      return mergeReply(reply, changes);
    },
    async updateAvatar(file, signal) {
      return currentUser() && mergeReply(account.uploadAvatar(file, signal));
    },
    async updateCover(file, signal) {
      return currentUser() && mergeReply(account.uploadCover(file, signal));
    },
  };
}
