/*
 * Checks the lines that createCallLines puts between messages, with a fake gateway and a small
 * store of dialogs. Before each test dialog 5 is followed anew for user 7. Events then come either
 * through emitCallLog or as gateway events of the dialog, and the tests compare the drawn texts
 * and the participants left in the record.
 */
import { beforeEach, expect, test } from "vitest";
import { emitCallLog } from "../../../core/dialogs/callLog";
import type { CallLogEntry } from "../../../core/dialogs/callLog";
import { getDialogParticipants } from "../../../core/dialogs/dialogPeople";
import { aGateway } from "../../../core/gateway/aGateway.testing";
import { aUser } from "../../../core/session/aSession.testing";
import { aGroup, heldDialogs } from "../aDialogRecord.testing";
import { createCallLines } from "./callLines";

/**
 * The same moment as createdAt below, as a number, so that call lengths can be given by
 * subtraction.
 */
const NOON = Date.parse("2026-03-05T12:00:00Z");
const createdAt = "2026-03-05T12:00:00Z";

let world: ReturnType<typeof aGateway>;
let dialogs: ReturnType<typeof heldDialogs>;
let lines: ReturnType<typeof createCallLines>;
let close: () => void;

/**
 * Keeps the newest cleanup in close, so that a test can leave the dialog and return, and the hook
 * still ends whichever following is current.
 */
const open = () => (close = lines.getState().follow(5));
/** Without their dates. */
const texts = () => lines.getState().lines.map(({ content }) => content.split(" — ")[0]);
const people = () => getDialogParticipants(dialogs.getState().dialogOf(5)).map(({ id }) => id);

beforeEach(() => {
  // follow begins by reading the stored log, so entries kept from an earlier test would show up as
  // lines here.
  localStorage.clear();
  world = aGateway();
  dialogs = heldDialogs(aGroup());
  const session = { getState: () => ({ user: aUser({ id: 7 }) }) };
  lines = createCallLines({ gateway: world.gateway, session, dialogs });
  open();
  return () => close();
});

// Lengths are counted back from NOON: 90 s reads as 2 minutes, 20 s as 1, and a call without a
// start also as 1. User 9 is not in the group, so his name comes from the entry or, failing that,
// is the general word.
test.each<[string, Partial<CallLogEntry>]>([
  ["Борис начал звонок, который продлился 2 минут.", { startedAt: NOON - 90_000 }],
  ["Борис начал звонок, который продлился 1 минут.", { startedAt: NOON - 20_000 }],
  ["Борис начал звонок, который продлился 1 минут.", {}],
  ["Вы пропустили звонок от Борис", { type: "missed" }],
  ["Вы пропустили звонок от Глеб", { type: "missed", fromUserId: 9, fromUserName: " Глеб " }],
  ["Вы пропустили звонок от Участник", { type: "missed", fromUserId: 9 }],
])("a call reads: %s", (text, fields) => {
  // fields is spread last, so a case can replace the type or the caller of this ended call.
  emitCallLog({ type: "ended", dialogId: 5, fromUserId: 2, endedAt: NOON, ...fields });
  expect(texts()).toEqual([text]);
  expect(lines.getState().lines[0]?.content).toMatch(/ — 05\.03\.2026, \d\d:\d\d$/);
});

test("who comes and goes is told once, with the names that all had then, and changes the record", () => {
  const added = { id: "a", createdAt, actorUserId: 7, participants: [{ id: 4, username: "Глеб" }] };
  const left = { createdAt, userId: 3, actorUserId: 7, kicked: true };
  // The same event with the same id arrives twice and must leave one line and one new participant.
  for (const event of [added, added]) world.receive("dm:5:participant.added", event);
  expect(people()).toEqual([7, 2, 3, 4]);
  world.receive("dm:5:participant.left", { id: "b", ...left });
  // userId and kicked stand after the spread and override it: here Борис leaves by himself, while
  // in the event before Вера was removed.
  world.receive("dm:5:participant.left", { id: "c", ...left, userId: 2, kicked: false });
  expect(people()).toEqual([7, 4]);

  const told = [
    "Ира добавил(а) в группу Глеб",
    "Ира исключил(а) Вера из группы",
    "Борис покинул(а) группу",
  ];
  expect(texts()).toEqual(told);
  close();
  // Closing empties the lines but not the stored log, so opening again brings back the same texts.
  // By then Вера and Борис are no longer participants, and their names come from the entries.
  expect(texts()).toEqual([]);
  open();
  expect(texts(), "after a return").toEqual(told);
});

// Dialog 6 shares the call log's announcements with dialog 5, so follow has to sort them out by
// id.
test("a cleared dialog has no lines, and another one's are not drawn here", () => {
  emitCallLog({ type: "missed", dialogId: 6, fromUserId: 2, endedAt: NOON });
  expect(texts()).toEqual([]);
  emitCallLog({ type: "missed", dialogId: 5, fromUserId: 2, endedAt: NOON });
  world.receive("dm:5:clear", { dialogId: 5 });
  expect(texts()).toEqual([]);
});
