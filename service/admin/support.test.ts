/*
 * Tests support tickets and message reports through the same HTTP calls and live events that
 * clients use. The first test follows a ticket from opening to closing and then tries the limits
 * of its texts. The second reports a direct message, deletes it and checks that staff still see
 * what it said. Within each test the steps depend on those before them.
 */
import { expect, test } from "vitest";
import type { Dialog, DmMessage, MessageReport, SupportTicket } from "../../src/core/records";
import { sharedTestService } from "../aServiceForEachTest.testing";

const running = sharedTestService();

test("a ticket goes between its owner and staff until it is closed", async () => {
  const [anna, boris] = [await running.person("Анна"), await running.person("Борис")];
  const admin = await running.person("Ада", { staff: true });
  // Both are connected before anything is written, so that the live events below have somewhere to
  // arrive.
  const [toAnna, toAdmin] = [await anna.connect(), await admin.connect()];
  // An empty subject is allowed; the message is what a ticket cannot do without.
  await anna.post("/support/tickets", { subject: "", message: "Не слышу никого" });
  const opened = await toAdmin.next<{ ticketId: number }>("support.ticket.new");
  expect(opened).toMatchObject({ kind: "ticket", preview: "Не слышу никого" });
  const { ticketId } = opened;
  const [listed] = await anna.get<SupportTicket[]>("/support/tickets");
  expect(listed).toMatchObject({ id: ticketId, status: "open" });
  // The list leaves the messages out; they come with a single ticket.
  expect(listed).not.toHaveProperty("messages");
  // Somebody else's ticket is answered like one that does not exist, so its id gives nothing away.
  await expect(boris.get(`/support/tickets/${ticketId}`)).rejects.toMatchObject({ status: 404 });

  // The second message of the ticket, hence the kind "message" in the event, and written by
  // somebody other than the owner, hence a reply to Anna.
  await admin.post(`/support/admin/tickets/${ticketId}/messages`, { message: "А сейчас?" });
  expect(await toAnna.next("support.ticket.reply")).toMatchObject({
    kind: "message",
    fromUser: { id: admin.id },
    preview: "А сейчас?",
  });
  // Owners may close their own tickets. The answer carries the whole conversation, oldest first.
  const closed = await anna.patch(`/support/tickets/${ticketId}`, { status: "closed" });
  expect(closed).toMatchObject({
    status: "closed",
    messages: [{ content: "Не слышу никого" }, { content: "А сейчас?" }],
  });
  // The very owner is refused as well once the ticket is closed.
  await expect(
    anna.post(`/support/tickets/${ticketId}/messages`, { message: "Да!" }),
  ).rejects.toMatchObject({ status: 409 });

  // Indents, the empty line and the final line break must all come back unchanged, which trimming
  // would spoil.
  const typed = "  1. Захожу\n\n     2. Не слышу\n";
  await anna.post("/support/tickets", { subject: "", message: typed });
  // The ticket with the latest message heads the list. The default exists for the type: it is used
  // if the list is empty, and then the next request fails.
  const [{ id } = { id: 0 }] = await anna.get<SupportTicket[]>("/support/tickets");
  expect(await anna.get(`/support/tickets/${id}`)).toMatchObject({
    messages: [{ content: typed }],
  });
  // A space and a line break contain nothing visible, so this counts as empty.
  const blank = anna.post(`/support/tickets/${id}/messages`, { message: " \n" });
  await expect(blank).rejects.toThrow("Напишите сообщение.");
  // One letter more than the 200 allowed.
  const wordy = anna.post("/support/tickets", { subject: "я".repeat(201), message: typed });
  await expect(wordy).rejects.toThrow("Тема не может быть длиннее 200 символов.");
});

test("a report keeps what was written, and only participants can make one", async () => {
  const [anna, boris] = [await running.person("Анна"), await running.person("Борис")];
  const vera = await running.person("Вера");
  const admin = await running.person("Ада", { staff: true });
  const { id: dialogId } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const live = await boris.connect();
  live.emit("dm.join", { dialogId });
  live.emit("dm.send", { dialogId, content: "Купи слона", attachmentIds: [] });
  const { id: messageId } = await live.next<DmMessage>(`dm:${dialogId}:message`);
  const report = { messageId, reason: "spam", description: "", targetUserId: boris.id };
  // The report itself is correct here and names the true author, so what fails is that Vera has no
  // part in the dialog.
  await expect(vera.post("/reports", report)).rejects.toMatchObject({ status: 404 });
  // Anna may report, but Vera did not write the message.
  await expect(anna.post("/reports", { ...report, targetUserId: vera.id })).rejects.toMatchObject({
    status: 400,
  });
  await anna.post("/reports", report);
  live.emit("dm.delete", { messageId, scope: "all" });
  // The deletion has to be finished before the list is read, or the test would not show that the
  // copy outlives the message.
  await live.settled();

  const [kept] = await admin.get<MessageReport[]>("/reports");
  expect(kept).toMatchObject({
    status: "open",
    reporter: { id: anna.id },
    target: { id: boris.id },
    message: { content: "Купи слона" },
  });
  // Reported again and again, a text as long as a book would fill the world.
  live.emit("dm.send", { dialogId, content: "я".repeat(100_000), attachmentIds: [] });
  const long = await live.next<DmMessage>(`dm:${dialogId}:message`);
  await anna.post("/reports", { ...report, messageId: long.id });
  const [copy] = await admin.get<MessageReport[]>("/reports");
  // The message has 100,000 letters, and the report keeps the first 4000 as its copy.
  expect(copy!.message!.content).toHaveLength(4000);

  const verdict = { status: "resolved", note: "Слон продан" };
  // The answer is the whole list, newest first: the long message is still open, and the verdict
  // has reached the older report alone.
  expect(await admin.patch(`/reports/${kept!.id}`, verdict)).toMatchObject([
    { status: "open" },
    { status: "resolved", moderatorNote: "Слон продан" },
  ]);
});
