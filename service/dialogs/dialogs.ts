/*
 * Finds, makes and lists dialogs, and answers requests for their preferences, read marks and
 * unread counts. Talks of two and groups share one kind of row, told apart by `isGroup`. Requests
 * that name a dialog go through `enterDialog` first, and rows leave as `dialogRecord` shapes them
 * for one viewer. Rows and their participants are changed in place, with no saving step after.
 * `openDialog` and `isKnownTo` depend on each other: the first participant of a talk counts as the
 * one who opened it.
 */
import { z } from "zod";
import type { CursorPage, Dialog, DialogUnread, Id } from "../../src/core/records";
import { greet } from "../accounts/presence";
import { summaryById, users } from "../accounts/users";
import type { Api, Call } from "../kernel/api";
import { found, refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import { limitOf } from "../messages/pages";
import { markRead, readMarksOf, readsOf } from "../messages/reads";
import { visibleDms } from "./dms";
import {
  dialogRoom,
  dialogs,
  dms,
  enterDialog,
  participantIds,
  type DialogRow,
  type Participant,
} from "./rows";

/** The one-to-one dialog of two users, made when missing. */
export function openDialog(service: Service, userId: Id, otherId: Id): DialogRow {
  // Without the check of `isGroup`, a group that has shrunk to these two would be taken for their
  // talk.
  const pair = dialogs(service).find(
    (dialog) => !dialog.isGroup && isOf(dialog, [userId, otherId]),
  );
  // The opener has to come first, since `isKnownTo` goes by `participants[0]`.
  if (!pair) return createDialog(service, [userId, otherId]);
  // The second person has now opened it too. `createdAt` makes the talk known to both without
  // moving it in the list, because `latest` falls back to that same time.
  if (!isKnownTo(pair, userId)) pair.lastMessageAt = pair.createdAt;
  return pair;
}

/** Of a talk in which nobody has written or called yet only who has opened it knows. */
function isKnownTo({ isGroup, lastMessageAt, participants }: DialogRow, userId: Id): boolean {
  return isGroup || lastMessageAt !== null || participants[0]?.userId === userId;
}

/**
 * Doesn't look for an existing dialog; that is up to the caller. `given` is spread last and so
 * overrides the defaults, which describe a talk of two without an owner.
 */
export function createDialog(
  service: Service,
  userIds: Id[],
  given: Partial<DialogRow> = {},
): DialogRow {
  const dialog = dialogs(service).insert({
    isGroup: false,
    name: null,
    ownerId: null,
    participants: userIds.map(newParticipant),
    createdAt: isoNow(service),
    lastMessageAt: null,
    allowRenameByParticipants: false,
    allowInvitesByParticipants: false,
    allowClearForAll: false,
    ...given,
  });
  greet(service, userIds);
  return dialog;
}

export function newParticipant(userId: Id): Participant {
  return { userId, pinnedAt: null, muted: false, clearedTo: 0 };
}

/** Whether these are all its people, in any order. */
export function isOf(dialog: DialogRow, userIds: Id[]): boolean {
  const ids = participantIds(dialog);
  // Equal length plus inclusion means the same people only if no id is repeated in `userIds`: [1,
  // 1] would match a dialog of 1 and 2.
  return ids.length === userIds.length && userIds.every((id) => ids.includes(id));
}

/**
 * Participants are reduced to summaries, so what others have pinned, muted or cleared doesn't get
 * out. `preference` holds the viewer's own settings and is undefined if he isn't among the
 * participants.
 */
export function dialogRecord(service: Service, dialog: DialogRow, viewerId: Id): Dialog {
  const { ownerId, participants, createdAt: _, ...record } = dialog;
  const self = participants.find((participant) => participant.userId === viewerId);
  return {
    ...record,
    owner: ownerId ? { id: ownerId } : null,
    participants: participants.map(({ userId }) => summaryById(service, userId)),
    preference: self && { pinnedAt: self.pinnedAt, muted: self.muted },
  };
}

export function dialogEndpoints({ signedIn }: Api): void {
  signedIn.get("/dm", dialogPage);
  signedIn.get("/dm/unread", ({ service, user }) => unread(service, user.id));
  signedIn.post("/dm/dialog/:userId", (call) => {
    const { service, user } = call;
    const other = found(users(service).get(call.id("userId")));
    if (other === user) throw refuse.input("Нельзя написать самому себе.");
    return dialogRecord(service, openDialog(service, user.id, other.id), user.id);
  });
  signedIn.get("/dm/dialog/:dialogId", (call) =>
    dialogRecord(call.service, enterDialog(call, call.id("dialogId")).dialog, call.user.id),
  );

  const preferences = { pinned: z.boolean().optional(), muted: z.boolean().optional() };
  signedIn.patch("/dm/dialog/:dialogId/preferences", preferences, (call) => {
    const { self } = enterDialog(call, call.id("dialogId"));
    const { pinned, muted = self.muted } = call.body;
    // A missing `pinned` leaves the pin alone, while false removes it. Pinning anew renews the
    // time.
    if (pinned !== undefined) self.pinnedAt = pinned ? isoNow(call.service) : null;
    self.muted = muted;
    return { pinnedAt: self.pinnedAt, muted };
  });

  signedIn.get("/dm/dialog/:dialogId/read", (call) => {
    const { dialog } = enterDialog(call, call.id("dialogId"));
    const reads = readsOf(call.service, dialogRoom(dialog.id));
    return reads.map(({ userId, lastReadAt }) => ({ user: { id: userId }, lastReadAt }));
  });
  signedIn.post("/dm/dialog/:dialogId/read", (call) => {
    const { dialog } = enterDialog(call, call.id("dialogId"));
    return { lastReadAt: readDialog(call.service, dialog, call.user.id) };
  });
}

/**
 * Tells the dialog's room, where the others see how far their messages were read, and the reader's other
 * devices, which count what is unread wherever they are.
 */
export function readDialog(service: Service, dialog: DialogRow, userId: Id): string {
  const room = dialogRoom(dialog.id);
  // The mark is the newest message of any dialog, which serves because later messages get higher
  // ids. If this dialog ends at 5 and another at 9, the mark is 9, and the next message here, 10
  // or above, is unread.
  const lastReadAt = markRead(service, room, userId, newestDmId(service));
  const read = { userId, lastReadAt, dialogId: dialog.id };
  service.gateway.toRoom(room, `${room}:read`, read);
  service.gateway.toUser(userId, `${room}:read`, read);
  return lastReadAt;
}

export function newestDmId(service: Service): Id {
  // Counts on rows being kept in the order of their ids. With no messages at all the mark is 0.
  return dms(service).all().at(-1)?.id ?? 0;
}

/** From the latest message down, so that the cursor names the last dialog of the page. */
function dialogPage(call: Call): CursorPage<Dialog> {
  const { service, user } = call;
  // ISO times sort as text in the order of time; b before a puts the latest first.
  const own = dialogsOf(service, user.id)
    .filter((dialog) => isKnownTo(dialog, user.id))
    .toSorted((a, b) => latest(b).localeCompare(latest(a)));
  const beforeId = call.number("beforeId");
  // Without a cursor this is -1, so the page starts at 0. A cursor found at index 1 starts it at
  // 2, just past itself.
  const last = own.findIndex((dialog) => dialog.id === beforeId);
  // A cursor that is gone ends the list: beginning anew, clients would page for ever.
  const start = beforeId && last < 0 ? own.length : last + 1;
  const end = start + limitOf(call);
  const page = own.slice(start, end);
  // Of three dialogs with a limit of 2, the first page ends at 2 and more follow; the second would
  // end at 4, and nothing does.
  const hasMore = end < own.length;
  return {
    items: page.map((dialog) => dialogRecord(service, dialog, user.id)),
    nextCursor: hasMore ? page.at(-1)!.id : null,
    hasMore,
  };
}

function latest(dialog: DialogRow): string {
  return dialog.lastMessageAt ?? dialog.createdAt;
}

function unread(service: Service, userId: Id): DialogUnread[] {
  const marks = readMarksOf(service, userId);
  return dialogsOf(service, userId).map((dialog) => {
    const self = dialog.participants.find((one) => one.userId === userId);
    // Whoever joined late starts from `joinedAfter`, so what was written before him isn't counted
    // even though he has no read mark yet.
    const mark = Math.max(marks.get(dialogRoom(dialog.id)) ?? 0, self?.joinedAfter ?? 0);
    const news = visibleDms(service, dialog, userId).filter((dm) => dm.id > mark);
    // His own messages are no news to him: with a mark of 5, his own 6 and another's 7 give 1.
    const unreadCount = news.filter((dm) => dm.userId !== userId).length;
    return { dialogId: dialog.id, unreadCount };
  });
}

export function dialogsOf(service: Service, userId: Id): DialogRow[] {
  return dialogs(service).filter((dialog) => participantIds(dialog).includes(userId));
}
