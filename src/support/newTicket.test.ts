import { expect, test } from "vitest";
import { fakeService, refused } from "../core/api/fakeService.testing";
import { createNewTicket } from "./newTicket";

test("a ticket that is being written is there again until it has been sent", async () => {
  const service = fakeService({ "POST /support/tickets": () => refused(500, "") });
  const openPage = (userId: number) => createNewTicket(userId, () => {}).getState;
  const first = createNewTicket(2, () => {});
  first.setState({ subject: "Звук" });
  first.getState().write("Не слышно");
  await first.getState().create();
  expect(first.getState().error).toBe("Не удалось создать тикет.");

  expect(openPage(3)()).toMatchObject({ subject: "", message: "" });
  const again = openPage(2);
  expect(again()).toMatchObject({ subject: "Звук", message: "Не слышно" });
  service.answers["POST /support/tickets"] = null;
  await again().create();
  expect(service.bodies.at(-1)).toEqual({ subject: "Звук", message: "Не слышно" });
  expect(openPage(2)()).toMatchObject({ subject: "", message: "" });
});
