/*
 * Drives an outbox through a service whose `line` each test switches: "whole" carries everything,
 * "deaf" lets a message arrive without showing it here, and "dead" loses it. A test sends with
 * `say`, changes the line or the connection, moves its own clock forward, and compares the list of
 * letters with what the service holds. Session storage and the service outlive a single outbox, so
 * a second `anOutbox` in one test plays the part of a reload or of the next user.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { aClock } from "../../core/aClock.testing";
import type { Id } from "../../core/records";
import { aChatKind } from "../aChatKind.testing";
import { aService, me } from "../feed/aFeed.testing";
import { placeOf } from "./destination";
import type { Outgoing } from "./destination";
import { createOutbox } from "./outboxStore";

let service: ReturnType<typeof aService>;
// The outbox restores what session storage keeps, so without the clearing a letter from one test
// would turn up in the next. The three messages written to channel 5 are the ones that `slice(3)`
// skips later.
beforeEach(() => {
  window.sessionStorage.clear();
  service = aService();
  service.writeMany(5, 3);
  service.connect();
  for (const channelId of [5, 6]) service.gateway.emit("channel.join", { channelId });
});

/**
 * Starts an outbox at once, with its own clock and spies, on the service that the whole test
 * shares. `end` is what `start` returned: it stops the outbox as leaving the page would.
 */
function anOutbox(userId: Id = me.id) {
  const time = aClock();
  const letGo = vi.fn<() => void>();
  const hold = vi.fn<(id: Id) => () => void>(() => letGo);
  const kind = aChatKind(service.gateway);
  const outbox = createOutbox({ gateway: service.gateway, userId, clock: time.clock });
  const end = outbox.getState().start();
  const say = (
    content: string,
    { channelId = 5, ...more }: Partial<Outgoing> & { channelId?: Id } = {},
  ): void => {
    // The room's own `hold` gives way to a spy, so that a test can count how often a room is taken
    // and let go.
    const place = placeOf({ ...kind, room: { ...kind.room, hold } }, channelId);
    // An empty channel gives null, as channel 6 does at first: such a letter can't go out before
    // the history was read.
    const newestId = service.idsOf(channelId).at(-1) ?? null;
    outbox.getState().send(place, { content, files: [], ...more }, newestId);
  };
  // The line has to be whole before connecting, and the rooms are joined anew. Passing no time
  // still lets the pending answers settle, so the assertions after it see the result.
  const reconnect = async (): Promise<void> => {
    service.line = "whole";
    service.connect();
    for (const channelId of [5, 6]) service.gateway.emit("channel.join", { channelId });
    await time.passSettling(0);
  };
  return {
    ...time,
    say,
    reconnect,
    hold,
    letGo,
    end,
    outbox: outbox.getState,
    states: () => outbox.getState().letters.map(({ message, state }) => [message.content, state]),
  };
}

test("what is sent without a connection goes out when there is one: in order, each in its place", async () => {
  const { say, states, reconnect, hold, letGo } = anOutbox();
  service.disconnect();
  for (const text of ["да", "да", "нет"]) say(text);
  // Equal letters must stay separate: two equal texts and two equal stickers with empty text count
  // as four of the six.
  for (const stickerId of [8, 8]) say("", { stickerId });
  say("туда", { channelId: 6 });
  expect(states()).toHaveLength(6);
  expect(letGo).not.toHaveBeenCalled();

  await reconnect();
  expect(service.textsOf(5).slice(3)).toEqual(["да", "да", "нет", "", ""]);
  expect(service.textsOf(6)).toEqual(["туда"]);
  expect(states()).toEqual([]);
  // One hold for each channel, though five letters wait for channel 5; it is let go only when the
  // last of them has arrived.
  expect(hold.mock.calls).toEqual([[5], [6]]);
  expect(letGo).toHaveBeenCalledTimes(2);
});

test("of what a lost connection left in doubt only the missing goes out again, once", async () => {
  const { say, states, reconnect } = anOutbox();
  say("до обрыва");
  expect(states()).toEqual([]);
  // The first "да" and "дошло" reach the service unseen, the second "да" and "пропало" do not. The
  // history then shows one "да", which takes off one letter, and the other is sent again.
  service.line = "deaf";
  say("да");
  say("дошло");
  service.line = "dead";
  say("да");
  say("пропало");
  service.disconnect();
  // So many newer messages push the two that arrived beyond two pages of 50: the history has to be
  // read further back to find them.
  service.writeMany(5, 120);
  say("после обрыва");
  await reconnect();
  const own = service.textsOf(5).filter((text) => !text.startsWith("№"));
  expect(own).toEqual(["до обрыва", "да", "дошло", "да", "пропало", "после обрыва"]);
  expect(states()).toEqual([]);

  service.disconnect();
  await reconnect();
  // 3 at first, 1 before the break, 2 unseen, 120 by others and 3 sent after reconnecting make
  // 129. A second reconnection must add none.
  expect(service.textsOf(5)).toHaveLength(129);
});

test("a message that arrives takes one of two equal texts off the list", () => {
  const { say, states } = anOutbox();
  service.line = "dead";
  say("да");
  say("да");
  service.line = "whole";
  service.write(5, { content: "да" });
  // Both letters stay until an own message is received over the gateway, and that one takes off a
  // single letter: 2 becomes 1.
  expect(states()).toHaveLength(2);
  const message = service.write(5, { content: "да", author: me });
  service.receive("channel:5:message", message);
  expect(states()).toHaveLength(1);
});

test("what a standing connection doesn't show within ten seconds was refused", async () => {
  const { say, states, pass, passSettling, reconnect, outbox } = anOutbox();
  service.line = "dead";
  say("нельзя");
  expect(states()).toEqual([["нельзя", "fresh"]]);
  pass(1000);
  expect(states()).toEqual([["нельзя", "waiting"]]);
  // With the second that has passed this makes ten. The letter is overdue on the connection that
  // carried it, the history lacks it, and so it is refused.
  await passSettling(9000);
  expect(states()).toEqual([["нельзя", "refused"]]);

  service.disconnect();
  // An edited message with other words may stand for a letter in doubt, but never for a refused
  // one, which could be all that is left of its text.
  service.write(5, { content: "другое", author: me, editedAt: "2027-01-01T12:00:00Z" });
  await reconnect();
  outbox().compare({ key: "channel:5", room: "channel:5" }, service.messagesOf(5));
  expect(states(), "the user decides").toEqual([["нельзя", "refused"]]);
  // Both letters now have the same text. The arrival is matched with the one that isn't refused,
  // so the old one stays until it is dropped.
  say("нельзя");
  expect(states(), "the new one has arrived").toEqual([["нельзя", "refused"]]);
  outbox().drop(outbox().letters[0]!);
  expect(states()).toEqual([]);
  // Three from the start, the edited one and the second "нельзя": the first was never written.
  expect(service.textsOf(5)).toHaveLength(5);
});

test("what ends every connection that carries it comes back, and lets the others pass", async () => {
  const { say, states, reconnect } = anOutbox();
  const emit = service.gateway.emit.bind(service.gateway);
  // The line dies before the event is passed on, so the long message is lost along with whatever
  // follows it on that connection.
  service.gateway.emit = (...event) => {
    if (JSON.stringify(event).includes("слишком длинно")) service.line = "dead";
    emit(...event);
  };
  say("слишком длинно");
  say("привет");
  // Only the first lost letter is charged with a cut. The long one goes from 0 to 3 losses and is
  // refused; "привет" stays at 0 and goes out on the third reconnection, with nothing before it to
  // end the line.
  for (let cut = 1; cut <= 3; cut += 1) {
    service.disconnect();
    await reconnect();
  }
  expect(states()).toEqual([["слишком длинно", "refused"]]);
  expect(service.textsOf(5).slice(3)).toEqual(["привет"]);
});

test("of words whose file the service has no longer, the file alone comes back", () => {
  const { say, states, outbox } = anOutbox();
  service.line = "dead";
  const files = [{ key: "/uploads/7.png", name: "кадр.png" }];
  say("вот", { files });
  say("вот");
  const arrive = () =>
    service.receive("channel:5:message", service.write(5, { content: "вот", author: me }));
  // The arriving message has no files. Both letters have its text, but the one with as many files,
  // none, is preferred.
  service.line = "whole";
  arrive();
  expect(states(), "the one without a file").toEqual([["вот", "fresh"]]);
  // Now only the letter with the picture is left to match. Its words have arrived, so it keeps the
  // file alone, with empty text, and is refused.
  arrive();
  expect(states()).toEqual([["", "refused"]]);
  expect(outbox().letters[0]!.message.files).toEqual(files);
});

test("a connection that gives no answer doesn't stand", async () => {
  const { say, states, passSettling, reconnect } = anOutbox();
  service.line = "dead";
  service.refusals.set("/messages/history/5", 0);
  say("подождёт");
  // Four times the ten seconds, and still not refused: a letter is judged only against a history
  // that was read.
  await passSettling(40_000);
  expect(states()).toEqual([["подождёт", "waiting"]]);
  service.refusals.clear();
  service.disconnect();
  await reconnect();
  expect(service.textsOf(5).slice(3)).toEqual(["подождёт"]);
});

test("a place that is closed to the user refuses all letters", async () => {
  const { say, states, reconnect } = anOutbox();
  service.line = "dead";
  say("раз");
  service.disconnect();
  say("два");
  // Here the service does answer, and says no. That refuses the letter lost with the old
  // connection as well as the one that was never sent.
  service.refusals.set("/messages/history/5", 403);
  await reconnect();
  expect(states()).toEqual([
    ["раз", "refused"],
    ["два", "refused"],
  ]);
});

test("nothing written by one user is there for the next, or sent in his name", async () => {
  const { say, outbox, end, reconnect, letGo } = anOutbox();
  service.disconnect();
  say("моё");
  outbox().write("channel:5", { text: "и это" });
  end();
  // The same tab with another user id: neither letter nor draft of the first user may be restored.
  const next = anOutbox(9);
  expect(next.states()).toEqual([]);
  expect(next.outbox().draftOf("channel:5").text).toBe("");
  expect(letGo).toHaveBeenCalledOnce();
  // This connects the service that both outboxes share, so it would also show a letter sent by the
  // one that has ended. The count stays at the three from the start.
  await reconnect();
  expect(service.textsOf(5)).toHaveLength(3);
});

test("a reload or a session that ended elsewhere costs nothing that was written", () => {
  const first = anOutbox();
  const picture = { key: "/uploads/7", name: "кадр.png" };
  const upload = { key: "1", label: "", cancel: vi.fn<() => void>() };
  first
    .outbox()
    .write("channel:6", { text: "полсл", pendingFiles: [picture], uploading: [upload] });
  const was = { content: "было" };
  const place = { room: "channel:5", place: "channel:5" };
  first.outbox().openCorrection({ ...place, messageId: 2, was, content: "ста" });
  service.line = "deaf";
  first.say("дошло");
  service.line = "dead";
  first.say("пропало");
  // Writings are stored 300 ms after the first change, so this lets the timer run out before the
  // outbox ends.
  first.pass(300);
  first.end();
  expect(upload.cancel).toHaveBeenCalledOnce();

  const next = anOutbox();
  // Restored letters come back as refused, also the one that had arrived: none goes out again by
  // itself.
  expect(next.states()).toEqual([
    ["дошло", "refused"],
    ["пропало", "refused"],
  ]);
  // Finished files are kept with the draft; a running upload was cancelled and can't be resumed,
  // so its list is empty.
  expect(next.outbox().draftOf("channel:6")).toEqual({
    text: "полсл",
    pendingFiles: [picture],
    uploading: [],
    uploadError: null,
  });
  expect(next.outbox().corrections).toMatchObject([
    { messageId: 2, content: "ста", state: "open" },
  ]);
  next.outbox().compare({ key: "channel:5", room: "channel:5" }, service.messagesOf(5));
  // A refused letter can still be taken off by a message that matches it, if no other letter does.
  expect(next.states(), "its history tells what has arrived").toEqual([["пропало", "refused"]]);

  next.outbox().drop(next.outbox().letters[0]!);
  next.outbox().dropCorrection({ room: "channel:5", messageId: 2 });
  next.outbox().write("channel:6", { text: "", pendingFiles: [] });
  // No time has passed on this clock: ending stores the last changes at once, and with nothing
  // left to keep the entry is removed.
  next.end();
  expect(window.sessionStorage).toHaveLength(0);
});
