/*
 * Checks the picker of emojis and stickers beside the message field, with a mouse and on a touch
 * screen. A helper signs a person in, stores three recent emojis in the browser and opens a
 * dialog, so each test starts from the same known row. Presses and taps come from shared helpers,
 * and the tests look at the field's text, its focus and the order of the row.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import type { Dialog } from "../src/core/records";
import { press, takeNotice, tap } from "./hand";
import { befriend, expect, handSession, test } from "./service";
import type { Client, TestService } from "../service/aService.testing";

const field = (page: Page) => page.locator(".composer textarea");
const recent = (page: Page) => page.getByRole("toolbar", { name: "Недавние" }).getByRole("button");
const opener = (page: Page) => page.getByRole("button", { name: "Эмодзи / Стикеры" });

/** A dialog of somebody who has taken three emojis lately. */
async function openDialog(page: Page, service: TestService): Promise<Client> {
  const [anna, boris] = await service.people("Аня", "Боря");
  await befriend(anna, boris);
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  await handSession(page.context(), anna, service.origin);
  const recents = JSON.stringify({ emojis: ["😂", "👍", "🔥"], stickers: [] });
  // Must be added before the page is opened, as it fills the storage ahead of the page's own
  // scripts. The key holds the person's id, which is why she has to be signed up first.
  await page.addInitScript(
    ([key, value]) => localStorage.setItem(key!, value!),
    [`picker-recents:v1:${anna.id}`, recents],
  );
  await page.goto(`/dm/${id}`);
  return anna;
}

test("three presses write one emoji three times, and then one writes on and sends", async ({
  page,
  service,
}) => {
  await openDialog(page, service);
  await press(page, opener(page));
  await expect(recent(page)).toHaveCount(3);
  // The third of the row is 🔥. The place of this press is kept for the next two, which go to the
  // same spot even if the row were to change under it.
  const place = await press(page, recent(page).nth(2));
  for (let more = 1; more <= 2; more += 1) await press(page, place);
  await page.keyboard.type("да");
  await expect(field(page)).toHaveValue("🔥🔥🔥да");
  await page.keyboard.press("Enter");
  await expect(page.getByText("🔥🔥🔥да")).toBeVisible();
  await expect(field(page)).toHaveValue("");

  // The button stays under the mouse, whatever it opens.
  const button = await press(page, opener(page));
  // The picker was still open after the sending, so this press closes it and the next one, at the
  // same spot, opens it.
  await expect(recent(page)).toHaveCount(0);
  await press(page, button);
  // The chosen emoji has moved to the front once, though it was taken three times, and the others
  // keep their order behind it.
  await expect(recent(page)).toHaveText(["🔥", "😂", "👍"]);
  await takeNotice(page);
  await press(page, button);
  await expect(recent(page)).toHaveCount(0);
  // None of the presses on the button's spot may have hit an emoji of the picker.
  await expect(field(page)).toHaveValue("");
});

test("the picker offers a new sticker at its next opening, and a deleted one no more", async ({
  page,
  service,
}) => {
  const anna = await openDialog(page, service);
  const offered = page.getByTitle("Новые • 🦔");
  const openStickers = async (): Promise<void> => {
    await press(page, opener(page));
    await press(page, page.getByRole("tab", { name: "Стикеры" }));
  };
  await openStickers();
  // The list without the new sticker must have been shown, or the next opening would prove nothing
  // about bringing it up to date.
  await expect(page.locator(".picker-stickers").first()).toBeVisible();
  await press(page, opener(page));
  await anna.post("/stickers/packs", { name: "Новые" });
  const picture = new File([await readFile("public/logo.png")], "ёж.png", { type: "image/png" });
  await anna.upload("/stickers", picture, { name: "🦔", emoji: "🦔", packName: "Новые" });
  await openStickers();
  await expect(offered).toBeVisible();

  await press(page, opener(page));
  // The pack's name is part of the path, so its letters have to be encoded.
  await anna.delete(`/stickers/packs/${encodeURIComponent("Новые")}`);
  await openStickers();
  await expect(offered).toHaveCount(0);
});

test.describe("on a phone", () => {
  test.use({ viewport: { width: 390, height: 700 }, hasTouch: true, isMobile: true });

  test("an emoji neither calls the keyboard nor sends it away", async ({ page, service }) => {
    await openDialog(page, service);
    await tap(page, opener(page));
    await tap(page, recent(page).first());
    await expect(field(page)).toHaveValue("😂");
    // The field had no focus before the tap and must not get it, since focus would call up the
    // keyboard.
    await expect(field(page)).not.toBeFocused();
    await tap(page, field(page));
    await tap(page, recent(page).first());
    await expect(field(page)).toHaveValue("😂😂");
    // The other way round: a field in use keeps its focus while the second emoji is added.
    await expect(field(page)).toBeFocused();
  });

  test("held sideways, the picker still shows what it offers", async ({ page, service }) => {
    await page.setViewportSize({ width: 640, height: 360 });
    await openDialog(page, service);
    await tap(page, opener(page));
    await tap(page, recent(page).first());
    // The tap has to land on an emoji in a window just 360 high, so the text proves that the row
    // can be reached there.
    await expect(field(page)).toHaveValue("😂");
  });
});
