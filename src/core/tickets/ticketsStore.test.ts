/*
 * Puts the ticket store through its paces with a fake service, whose `answers` give the reply for
 * each route, and a fake gateway that sends events and connects. Replies that must come late are
 * held with `aReply`, and `settled` is awaited wherever requests and their follow-ups have to
 * finish first. Most expectations concern what survives a race: the written answer, the choice of
 * the open ticket and the status on show.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { settled } from "../aClock.testing";
import { fakeService, refused } from "../api/fakeService.testing";
import type { FakeService } from "../api/fakeService.testing";
import { ownTickets } from "../api/support";
import { aGateway } from "../gateway/aGateway.testing";
import type { SupportTicket } from "../records";
import { createTickets, ticketFailureText } from "./ticketsStore";
import { storedAnswers } from "./writtenAnswers";

const boris = { id: 2, username: "Борис" };

function aTicket(id: number, ...messages: string[]): SupportTicket {
  const written = messages.map((content, place) => ({ id: place + 1, user: boris, content }));
  return { id, subject: `Тема ${id}`, status: "open", user: boris, messages: written };
}

/** A reply that comes when the test says so. */
function aReply() {
  // Each request replaces the resolver, so `come` answers the latest one and leaves earlier ones
  // pending.
  let answer = (_reply: unknown): void => {};
  return {
    asked: () => new Promise((resolve) => (answer = resolve)),
    come: (r: unknown) => answer(r),
  };
}

let service: FakeService;
let world: ReturnType<typeof aGateway>;
let tickets: ReturnType<typeof createTickets>;
/**
 * Read anew each time, as a snapshot taken earlier would not show later changes.
 */
const state = () => tickets.getState();
const openTicket = () => [state().openId, state().ticket?.messages?.map(({ content }) => content)];
const answerTo = (id: number) => state().answers[id];

/**
 * A second call builds a new store over the same stored answers, as a reload of the page does.
 */
function openStore(): void {
  tickets = createTickets({
    requests: ownTickets,
    gateway: world.gateway,
    answers: storedAnswers("owner", 2),
    failures: { answer: "Не отправлено.", closed: "Не закрыто.", open: "Не открыто." },
  });
}

beforeEach(() => {
  service = fakeService({
    "GET /support/tickets": [aTicket(1), aTicket(2)],
    "GET /support/tickets/1": aTicket(1, "Не слышно"),
    "GET /support/tickets/2": aTicket(2, "Не видно"),
  });
  world = aGateway();
  openStore();
  // Vitest calls a function returned from here after the test, so the listening ends with it.
  return tickets.getState().start();
});
// Otherwise the next store would begin with the answers written here.
afterEach(() => sessionStorage.clear());

test("a half-written answer belongs to its ticket, whatever is read meanwhile", async () => {
  state().open(1);
  state().write("А сей");
  // From here the ticket is read again in three ways: by hand, by an event and by a new
  // connection.
  state().refresh();
  world.receive("support.ticket.reply", { ticketId: 1 });
  world.connect();
  await settled();
  expect(answerTo(1)).toBe("А сей");

  state().open(2);
  state().write("Другое");
  state().open(1);
  expect([answerTo(1), answerTo(2)]).toEqual(["А сей", "Другое"]);
  openStore();
  expect([answerTo(1), answerTo(2)], "after a reload of the page").toEqual(["А сей", "Другое"]);
});

test("only what was sent leaves the field, and is sent once", async () => {
  const reply = aReply();
  service.answers["POST /support/tickets/1/messages"] = reply.asked;
  state().open(1);
  state().write("Слышно ");
  void state().send();
  // Does nothing, since ticket 1 is still being answered.
  void state().send();
  await settled();
  state().write("Слышно теперь видно");
  // A finished answer is followed by a refresh; the old ticket would replace the one in the reply.
  service.answers["GET /support/tickets/1"] = aTicket(1, "Не слышно", "Слышно ");
  reply.come(aTicket(1, "Не слышно", "Слышно "));
  await settled();
  expect(openTicket()).toEqual([1, ["Не слышно", "Слышно "]]);
  // The sent "Слышно " is cut from the front of what has been written since, and the rest stays.
  expect(answerTo(1)).toBe("теперь видно");
  // Requests without a body are left out of the count.
  expect(service.bodies.filter(Boolean)).toEqual([{ message: "Слышно " }]);

  state().write(" \n ");
  await state().send();
  expect(service.bodies.filter(Boolean)).toHaveLength(1);
});

test("an answer that arrived though nobody said so is not offered again", async () => {
  // A plain error is no refusal, so the store remembers the text as possibly taken.
  service.answers["POST /support/tickets/1/messages"] = () => Promise.reject(new Error("cut"));
  state().open(1);
  // The ticket has to be read before sending: the text is then counted once beforehand. Counted as
  // 0, the old message would pass for the new one.
  await settled();
  // The same words as before: they count only once they stand there once more.
  state().write("Не слышно");
  await state().send();
  await settled();
  // The reading after the failure finds the words once, no more than before, so the answer is
  // kept.
  expect(answerTo(1)).toBe("Не слышно");
  expect(state().failure?.text).toMatch(/^Сервис не ответил/);

  service.answers["GET /support/tickets/1"] = aTicket(1, "Не слышно", "Не слышно");
  state().write("Не слышно совсем");
  world.connect();
  await settled();
  // Now they stand there twice, more than the 1 from before: the sent part goes, the words added
  // since remain, and the failure is withdrawn.
  expect([answerTo(1), state().failure]).toEqual([" совсем", null]);
});

test("the ticket chosen last shows, however late replies come", async () => {
  const [first, answer] = [aReply(), aReply()];
  service.answers["GET /support/tickets/1"] = first.asked;
  service.answers["POST /support/tickets/1/messages"] = answer.asked;
  state().open(1);
  state().write("Ау");
  void state().send();
  await settled();
  state().open(2);
  await settled();
  // Opening ticket 2 began a newer reading, which makes this one outdated. The reply to the answer
  // is still taken, but its id is not the open one.
  first.come(aTicket(1, "Не слышно"));
  answer.come(aTicket(1, "Не слышно", "Ау"));
  await settled();
  expect(openTicket()).toEqual([2, ["Не видно"]]);

  state().open(1);
  await settled();
  // Closing also counts as a new reading, so the one under way is outdated although no other
  // follows.
  state().open(null);
  first.come(aTicket(1, "Не слышно"));
  world.receive("support.ticket.reply", { ticketId: 1 });
  await settled();
  expect(openTicket()).toEqual([null, undefined]);
});

test("an answer to a ticket that was closed meanwhile stays, and the ticket shows as it is", async () => {
  // The list has to hold ticket 1, because a ticket that is read changes its row but adds none.
  await state().list.getState().load();
  state().open(1);
  await settled();
  const closed = { ...aTicket(1, "Не слышно"), status: "closed" };
  service.answers["GET /support/tickets/1"] = closed;
  service.answers["GET /support/tickets"] = refused(500);
  service.answers["POST /support/tickets/1/messages"] = refused(409, "Обращение закрыто.");
  state().write("Ещё одно");
  await state().send();
  await settled();
  expect([answerTo(1), state().ticket?.status]).toEqual(["Ещё одно", "closed"]);
  // The refresh after the refusal fails for the list, yet reading the ticket itself brings its row
  // up to date.
  expect(state().list.getState().value[0]?.status, "in a list that can't be read").toBe("closed");
  expect(ticketFailureText(state())).toBe("Обращение закрыто.");
  state().open(2);
  // The failure still belongs to ticket 1, so it is named once another one is open.
  expect(ticketFailureText(state())).toBe("Тикет #1: Обращение закрыто.");
});

test("a chosen status shows at once, and a refused one gives way to the real one", async () => {
  const reply = aReply();
  service.answers["PATCH /support/tickets/1"] = reply.asked;
  state().open(1);
  await settled();
  void state().setStatus("closed");
  // Ignored while the first change runs; it must not touch `wantedStatus` either.
  void state().setStatus("open");
  await settled();
  expect([state().wantedStatus, state().running.has(1)]).toEqual(["closed", true]);
  reply.come(refused(403));
  await settled();
  // The wish is cleared after a refusal too, which uncovers the status the service gave.
  expect([state().wantedStatus, state().ticket?.status]).toEqual([null, "open"]);
  expect(service.bodies.filter(Boolean)).toEqual([{ status: "closed" }]);
});

test("after a cut the list and the open ticket are read again, and a ticket that has gone closes", async () => {
  state().open(1);
  await settled();
  // Emptied in place, so that what follows counts from the cut.
  service.asked.length = 0;
  world.disconnect();
  world.connect();
  await settled();
  expect(service.asked).toEqual(["GET /support/tickets", "GET /support/tickets/1"]);
  // A 404 is read as a missing ticket and not as a failed reading, so the ticket closes.
  service.answers["GET /support/tickets/1"] = refused(404);
  state().refresh();
  await settled();
  expect(openTicket()).toEqual([null, undefined]);
});
