import { getDialogById } from "../api/dialogs";
import { isWithin, pageClock } from "../clock";
import { desktopShell } from "../desktopShell";
import { getDialogParticipants } from "../dialogs/dialogPeople";
import { listenTo } from "../gateway/listenTo";
import { createPacer } from "../pacer";
import { formatDisplayName } from "../people/userTag";
import { ownerIdOf, reasonsOf, toId, toIds, userImageOf } from "../recordFields";
import type { Sync } from "../recordFields";
import type { Dialog, Id, Time, UserSummary } from "../records";
import { playMessageSound } from "../sounds";
import { windowEvent } from "../windowEvent";
import type { LatestDialogs } from "./latestDialogs";
import type { SystemNotificationPayload } from "./notification";
import { isDoNotDisturb, raiseNotice } from "./raiseNotice";
import type { NoticeDependencies } from "./raiseNotice";
import { RETRY_MS } from "./unreadReading";

/** Somebody has written: the home page leads with his dialog. */
export const [tellDialogMessage, onDialogMessage] = windowEvent("dm-dialogs-refresh");

/** Groups change in bursts, and one reading tells of all. */
const RELOAD_PERIOD_MS = 1000;
/** Whether a dialog was muted on another device is asked no more often. */
const MUTE_CHECK_MS = 5000;
/** So soon after a message a muted dialog sounds again when another device wants it to. */
const MUTED_PERIOD_MS = 30_000;

interface DmNotify {
  dialogId: Id;
  fromUser?: UserSummary | null;
  preview?: string | null;
  createdAt?: Time | null;
}

interface DialogsRefresh extends Sync {
  dialogId?: Id | null;
}

/** Somebody has left a group, or has read a dialog. */
interface Told {
  userId?: Id | null;
  /** Others have removed him. */
  kicked?: boolean | null;
}

/** Notices about new messages in dialogs and about groups to which others added the user, or not any more. */
export function followDialogMessages(
  dependencies: NoticeDependencies,
  latest: LatestDialogs,
): () => void {
  const { notices, userId, gateway } = dependencies;
  let knownDialogs: ReadonlySet<Id> = new Set();
  /** By dialog, when the service was asked whether it is muted by now. */
  const askedAt = new Map<Id, number>();
  let ended = false;

  async function loadDialogs(): Promise<void> {
    const { mutedDialogs } = notices.getState();
    try {
      const dialogs = await latest.read();
      if (ended) return;
      knownDialogs = new Set(toIds(dialogs));
      const muted = dialogs.map(
        ({ id, preference }) => [toId(id) ?? 0, Boolean(preference?.muted)] as const,
      );
      // The answer may be older than what was chosen here on its way.
      if (notices.getState().mutedDialogs !== mutedDialogs) pacer.ask();
      else notices.setState({ mutedDialogs: new Map(muted) });
    } catch {
      // Keeps what was known. A muted dialog that isn't known would ring.
      if (!ended) pacer.ask(RETRY_MS);
    }
  }

  /** Nobody tells what was muted on another device: whatever sounds asks. */
  async function askWhetherMuted(dialogId: Id): Promise<void> {
    const now = Date.now();
    if (isWithin(MUTE_CHECK_MS, askedAt.get(dialogId) ?? -Infinity, now)) return;
    askedAt.set(dialogId, now);
    try {
      const dialog = await getDialogById(dialogId, { force: true });
      if (dialog?.preference?.muted) notices.getState().setDialogMuted(dialogId, true);
    } catch {
      // A later message asks again.
    }
  }

  function onDmNotify(event: DmNotify | undefined): void {
    const dialogId = toId(event?.dialogId);
    if (!event || dialogId === null) return;
    const { activeDialogId, countDialogMessage, isDialogMuted } = notices.getState();
    const isMuted = isDialogMuted(dialogId);
    const isDisturbing = !isDoNotDisturb(dependencies);
    if (isMuted) pacer.ask(MUTED_PERIOD_MS);
    else if (isDisturbing) void askWhetherMuted(dialogId);
    if (dialogId === activeDialogId && dependencies.isAppActive()) {
      if (isDisturbing && !isMuted && !desktopShell()?.isDesktop) playMessageSound();
      return;
    }
    countDialogMessage(dialogId);
    raiseNotice(
      dependencies,
      { type: "dm", collapseKey: `dm:${dialogId}`, createdAt: event.createdAt, data: event },
      { silent: isMuted, playFallbackSound: playMessageSound },
    );
    tellDialogMessage();
  }

  function onDialogsRefresh(event: DialogsRefresh | undefined): void {
    const dialogId = toId(event?.dialogId);
    const reasons = reasonsOf(event);
    const announcesGroup =
      reasons.includes("group-created") || reasons.includes("participants-added");
    if (dialogId !== null && announcesGroup && !knownDialogs.has(dialogId)) {
      knownDialogs = new Set([...knownDialogs, dialogId]);
      void welcomeToGroup(dialogId);
    }
    pacer.ask();
  }

  function onRemoved(event: { dialogId?: Id | null } | undefined): void {
    const dialogId = toId(event?.dialogId);
    // Who is added again is told so again.
    knownDialogs = new Set([...knownDialogs].filter((id) => id !== dialogId));
    // Nobody can read there any more what was unread.
    notices.getState().markDialogRead(dialogId);
  }

  async function welcomeToGroup(dialogId: Id): Promise<void> {
    try {
      const dialog = await getDialogById(dialogId, { force: true });
      if (!dialog?.isGroup || ownerIdOf(dialog) === userId) return;
      notices.getState().pushSystemNotification(aboutNewGroup(dialog, userId));
    } catch {
      // Only the notice is lost: the group appears in the list of dialogs.
    }
  }

  function onAnyEvent(event: string, payload?: unknown): void {
    const [, id, what] = /^dm:(\d+):(participant\.left|read)$/.exec(event) ?? [];
    const dialogId = toId(id);
    const told = (payload ?? {}) as Told;
    if (dialogId === null || toId(told.userId) !== userId) return;
    // In another tab or on another device.
    if (what === "read") notices.getState().markDialogRead(dialogId);
    else if (told.kicked) tellRemoval(dialogId);
  }

  /** Told in the group's own room, where he is while he reads or talks there, or has something unread. */
  function tellRemoval(dialogId: Id): void {
    const group = latest.known().find(({ id }) => id === dialogId);
    notices.getState().pushSystemNotification({
      title: "Вас исключили из группы",
      text: group ? groupNameOf(group, userId) : "",
      collapseKey: `dm-group:${dialogId}`,
      category: "dm-group",
    });
  }

  const pacer = createPacer(pageClock, RELOAD_PERIOD_MS, () => void loadDialogs());
  gateway.onAny(onAnyEvent);
  const endListening = listenTo(gateway, {
    "dm.notify": onDmNotify,
    "dm.dialogs.refresh": onDialogsRefresh,
    "dm.dialog.removed": onRemoved,
    connect: () => pacer.ask(),
  });
  pacer.ask();
  return () => {
    ended = true;
    gateway.offAny(onAnyEvent);
    endListening();
    pacer.end();
  };
}

function aboutNewGroup(dialog: Dialog, userId: Id): SystemNotificationPayload {
  const [other] = othersIn(dialog, userId);
  return {
    title: "Вас добавили в группу",
    text: groupNameOf(dialog, userId) || "Новый групповой чат",
    actionPath: `/dm/${dialog.id}`,
    collapseKey: `dm-group:${dialog.id}`,
    avatar: other && userImageOf(other),
    label: dialog.name?.trim() || "Группа",
    category: "dm-group",
  };
}

function groupNameOf(dialog: Dialog, userId: Id): string {
  const firstNames = othersIn(dialog, userId)
    .slice(0, 3)
    .map(({ username }) => formatDisplayName({ username }));
  return dialog.name?.trim() || firstNames.join(", ");
}

const othersIn = (dialog: Dialog, userId: Id): UserSummary[] =>
  getDialogParticipants(dialog).filter(({ id }) => toId(id) !== null && toId(id) !== userId);
