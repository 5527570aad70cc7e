/*
 * Checks the store behind the new ticket form against a fake service: the draft survives a
 * refusal, a second sending is held back, and a lost answer does not count as a failure. Each test
 * drives the store through write and create, without drawing the form.
 */
import { expect, test } from "vitest";
import { settled } from "../core/aClock.testing";
import { fakeService, refused } from "../core/api/fakeService.testing";
import { aSignedInSession } from "../core/session/aSession.testing";
import { createNewTicket, newTicketOf } from "./newTicket";

test("a ticket that is being written is there again until it has been sent", async () => {
  const service = fakeService({ "POST /support/tickets": () => refused(400, "") });
  // Each call builds a new store, so text found in it can only come from the kept draft. It
  // returns getState, which is called again for the state of that moment.
  const openPage = (userId: number) => createNewTicket(userId).getState;
  const first = createNewTicket(2);
  first.setState({ subject: "Звук" });
  first.getState().write("Не слышно");
  await first.getState().create();
  expect(first.getState().error).toBe("Не удалось создать тикет.");

  // Drafts are kept per user: user 3 sees nothing of what user 2 wrote.
  expect(openPage(3)()).toMatchObject({ subject: "", message: "" });
  const again = openPage(2);
  expect(again()).toMatchObject({ subject: "Звук", message: "Не слышно" });
  service.answers["POST /support/tickets"] = null;
  await again().create();
  expect(service.bodies.at(-1)).toEqual({ subject: "Звук", message: "Не слышно" });
  expect(openPage(2)()).toMatchObject({ subject: "", message: "" });
});

test("whoever looks at another page while it is being sent can't send it twice", async () => {
  // Replaced only when the request is made. Calling it earlier would do nothing, and the wait for
  // the sending would never end.
  let answer = (): void => {};
  const service = fakeService({
    "POST /support/tickets": () => new Promise<void>((resolve) => (answer = resolve)),
  });
  const { session } = await aSignedInSession();
  newTicketOf(session).getState().write("Не слышно");
  const sending = newTicketOf(session).getState().create();
  // Returns at once because the store is busy, although it was looked up anew as another page
  // would do.
  await newTicketOf(session).getState().create();
  await settled();
  answer();
  await sending;
  expect(service.asked.filter((line) => line === "POST /support/tickets")).toHaveLength(1);
  expect(newTicketOf(session).getState()).toMatchObject({ message: "", isDone: true });
});

test("a ticket whose answer was lost is not written twice", async () => {
  // It bears the same subject as the new ticket, so the subject alone does not tell the two apart.
  const older = { id: 1, subject: "Звук" };
  const service = fakeService({ "GET /support/tickets": [older] });
  // The service takes the ticket, listing it as number 2, and only then the connection fails.
  service.answers["POST /support/tickets"] = () => {
    service.answers["GET /support/tickets"] = [{ id: 2, subject: "Звук" }, older];
    return Promise.reject(new Error("cut"));
  };
  const ticket = createNewTicket(5);
  ticket.setState({ subject: "Звук" });
  ticket.getState().write("Не слышно");
  await ticket.getState().create();
  expect(ticket.getState()).toMatchObject({ message: "", isDone: true, error: null });
});
