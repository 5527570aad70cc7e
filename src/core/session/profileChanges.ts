import type * as accountRequests from "../api/account";
import type { ProfileChanges } from "../api/account";
import { isRefused } from "../api/refusal";
import type { AuthUser, UserStatus } from "../records";
import { normalizeTag, preferredTagChoice } from "./preferredTag";

interface Visit {
  account: Pick<
    typeof accountRequests,
    "updateStatus" | "updateProfile" | "uploadAvatar" | "uploadCover"
  >;
  currentUser: () => AuthUser | null;
  mergeUser: (changes: Partial<AuthUser>) => void;
  /** Another number means another visit, which the reply to an earlier request doesn't concern. */
  visit: () => number;
}

/** What the signed-in user changes in the own record. */
export interface ProfileChangers {
  /** Shown at once, taken back when the service refuses. */
  setStatus: (status: UserStatus) => Promise<void>;
  /** Gives the changed fields, or null when nobody is signed in. */
  updateProfile: (changes: ProfileChanges) => Promise<Partial<AuthUser> | null>;
  /** The signal takes the picture back on its way. */
  updateAvatar: (file: Blob, signal?: AbortSignal) => Promise<Partial<AuthUser> | null>;
  updateCover: (file: Blob, signal?: AbortSignal) => Promise<Partial<AuthUser> | null>;
}

export function profileChanges({ account, currentUser, mergeUser, visit }: Visit): ProfileChangers {
  /** The choices of a status that the service has not answered yet, in order, and what it has itself. */
  let unanswered: { readonly status: UserStatus; readonly during: number }[] = [];
  let taken: AuthUser["status"];

  /** Like `mergeUser`, for a reply to a request that is sent now. */
  function mergeLater(): typeof mergeUser {
    const during = visit();
    return (changes) => {
      if (visit() === during) mergeUser(changes);
    };
  }

  /** `sent` is true from now on, also where the reply doesn't name it. */
  async function mergeReply(
    reply: Promise<Partial<AuthUser>>,
    sent: Partial<AuthUser> = {},
  ): Promise<Partial<AuthUser>> {
    const merge = mergeLater();
    const changes = await reply;
    merge({ ...sent, ...changes });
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
      const merge = mergeLater();
      const choice = { status, during: visit() };
      unanswered = unanswered.filter(({ during }) => during === choice.during);
      if (!unanswered.length) taken = user.status;
      unanswered.push(choice);
      merge({ status });
      try {
        const reply = await account.updateStatus(status);
        const turn = unanswered.indexOf(choice);
        if (turn < 0) return;
        // What was chosen before it is over, whatever is answered to that.
        unanswered.splice(0, turn + 1);
        taken = reply.status ?? status;
        if (!unanswered.length) merge({ status: taken });
      } catch (error) {
        unanswered = unanswered.filter((other) => other !== choice);
        if (currentUser()?.status === status) merge({ status: unanswered.at(-1)?.status ?? taken });
        throw error;
      }
    },
    async updateProfile(changes) {
      if (!currentUser()) return null;
      const reply = withTagKept(changes.preferredTag, account.updateProfile(changes));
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
