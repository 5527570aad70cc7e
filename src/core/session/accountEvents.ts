import { formatExactTime } from "../dates";
import { listenTo } from "../gateway/listenTo";
import type { EventSource } from "../gateway/listenTo";
import { toId } from "../recordFields";
import type { AuthUser, Experience, Id, UserStatus } from "../records";
import type { SessionStore } from "./sessionStore";

interface Concerned {
  userId?: unknown;
}
interface StatusEvent extends Concerned {
  status?: UserStatus | null;
}
type ExperienceEvent = Concerned & { [field in keyof Experience]?: unknown };

/** Keeps the signed-in user's record as the gateway reports it, until the result is called. */
export function followAccountEvents(
  gateway: EventSource,
  session: SessionStore,
  ownId: Id,
): () => void {
  const { mergeUser, hearStatus, leaveBlocked, refreshUser } = session.getState();
  const isOwn = (event: Concerned | null | undefined): boolean =>
    event?.userId == null || toId(event.userId) === ownId;

  /** What was paid for comes with it: nobody sees a balance without that, and buys once more. */
  const hearBalance = (event?: Concerned): void => {
    if (isOwn(event)) void refreshUser();
  };

  return listenTo(gateway, {
    // What he did on other devices while the line was away is told to nobody.
    connect: () => void refreshUser(),
    "user.status": (event?: StatusEvent) => {
      if (toId(event?.userId) === ownId && event?.status) {
        hearStatus(event.status);
      }
    },
    "user.blocked": (event?: { reason?: string | null; until?: string | null }) => {
      leaveBlocked(explainBlock(event?.reason, event?.until));
    },
    "wallet.updated": hearBalance,
    "coins.updated": hearBalance,
    "user.xp.updated": (event?: ExperienceEvent) => {
      if (isOwn(event)) {
        mergeUser(experienceIn(event));
      }
    },
  });
}

export function explainBlock(reason?: string | null, until?: string | null): string {
  const end = formatExactTime(until);
  return ["Учетная запись заблокирована.", reason && `Причина: ${reason}`, end && `До: ${end}`]
    .filter(Boolean)
    .join(" ");
}

/** The valid numbers of the event; nothing when the points are missing. */
function experienceIn(event: ExperienceEvent | undefined): Partial<AuthUser> {
  const fields = [
    "experiencePoints",
    "experienceLevel",
    "experienceInLevel",
    "experienceRequiredForNextLevel",
    "experienceToNextLevel",
    "experienceProgress",
  ] as const;
  const numbers = fields
    .map((field) => [field, Number(event?.[field])] as const)
    .filter(([, number]) => Number.isFinite(number));
  return numbers[0]?.[0] === "experiencePoints" ? Object.fromEntries(numbers) : {};
}
