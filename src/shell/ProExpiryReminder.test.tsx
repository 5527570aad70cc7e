/*
 * Covers the reminder in two steps: first the notice built from the service's answer, then the
 * whole component drawn in a frame. In the second step `apiClient.get` is spied on, so its one
 * answer runs through the real request, notice, dialog and notification code until a press leads
 * to the store.
 */
import { cleanup, screen } from "@testing-library/react";
import userEvent, { PointerEventsCheckLevel } from "@testing-library/user-event";
import { StrictMode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { apiClient } from "../core/api/apiClient";
import { ProExpiryReminder } from "./ProExpiryReminder";
import { toProExpiryNotice } from "./proExpiryNotice";
import { renderInFrame } from "./renderInFrame.testing";

// Vitest lifts this above the imports, so the socket module is already replaced when they load.
vi.mock("../core/gateway/socket");

const TITLE = "Истек срок PRO сервера";
const aGuild = (name: string) => ({ name });

afterEach(cleanup);

// Names are trimmed, blank ones dropped and at most three listed, so "Г" is left out. With no
// usable name the text has no brackets.
test.each([
  ["several", ["А", " Б ", "", "В", "Г"].map(aGuild), "истек (А, Б, В). Продлите"],
  ["nameless", [aGuild(" ")], "истек. Продлите"],
  ["no list", undefined, "истек. Продлите"],
])("names the guilds whose PRO has ended: %s", (_, expiredGuilds, text) => {
  const notice = toProExpiryNotice({ showReminder: true, expiredGuilds });
  // The answer carries no price here, so the notice falls back to 4500.
  expect(notice).toMatchObject({ title: TITLE, renewalCostCoins: 4500 });
  expect(notice?.text).toContain(text);
});

test("reminds once, also under strict mode, and leads to the store", async () => {
  const get = vi
    .spyOn(apiClient, "get")
    .mockResolvedValue({ data: { showReminder: true, expiredGuilds: [], renewalCostCoins: 5000 } });
  const { notices, path } = await renderInFrame(
    <StrictMode>
      <ProExpiryReminder />
    </StrictMode>,
  );
  await screen.findByRole("dialog", { name: TITLE });
  expect(screen.getByText("Продление за Coins: 5000.")).toBeDefined();
  expect(get).toHaveBeenCalledTimes(1);
  expect(notices.getState().pushSystemNotification).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ title: TITLE, actionPath: "/store" }),
  );

  // Escape must not close the dialog: the next line still finds its button.
  await userEvent.keyboard("{Escape}");
  // It lets presses through at first, and nobody waits here.
  await userEvent.click(screen.getByRole("button", { name: "Купить PRO" }), {
    pointerEventsCheck: PointerEventsCheckLevel.Never,
  });
  expect(path().pathname).toBe("/store");
  expect(screen.queryByRole("dialog")).toBeNull();
});
