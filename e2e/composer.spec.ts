/*
 * Checks on a phone-sized touch screen that the message field and its controls stay reachable when
 * room is short. One test shrinks the view and opens everything that can crowd the field, the
 * other attaches many files and then removes one and sends the rest.
 */
import { aReader } from "./reader";
import { befriend, expect, handSession, test } from "./service";
import type { Dialog } from "../src/core/records";

test.use({ viewport: { width: 390, height: 700 }, hasTouch: true, isMobile: true });

test("beside a phone's keyboard all that one writes with is in sight", async ({
  page,
  service,
}) => {
  const { open } = await aReader(page, service);
  await open();
  const field = page.locator(".composer textarea");
  const sendButton = page.getByRole("button", { name: "Отправить" });
  await field.tap();
  // Emulation shows no keyboard of its own, so the lost height, 700 down to 340, plays its part.
  await page.setViewportSize({ width: 390, height: 340 });

  await field.fill("строка\n".repeat(30));
  // A ratio of 1 asks for the whole button, where the default is content with any visible part.
  await expect(sendButton).toBeInViewport({ ratio: 1 });
  await field.fill("");
  // Typed as a key press, unlike fill, so the suggestions open as they would for a user.
  await field.pressSequentially("@");
  await expect(page.getByRole("option").first()).toBeInViewport({ ratio: 1 });
  await page.getByRole("button", { name: "Эмодзи / Стикеры" }).tap();
  await expect(sendButton).toBeInViewport({ ratio: 1 });
  const tab = page.getByRole("tab", { name: "Стикеры" });
  await tab.tap();
  await expect(tab, "nothing lies over it").toHaveAttribute("aria-selected", "true");
});

test("however many files wait, the field and its button stay in sight", async ({
  page,
  service,
}) => {
  const [anna, boris] = await service.people("Аня", "Боря");
  await befriend(anna, boris);
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  await handSession(page.context(), anna, service.origin);
  await page.goto(`/dm/${id}`);
  const files = Array.from({ length: 15 }, (_, number) => ({
    name: `Очень длинное имя документа ${number}.txt`,
    mimeType: "text/plain",
    buffer: Buffer.from("x"),
  }));
  await page.locator(".composer input[type=file]").setInputFiles(files);
  await expect(page.locator(".composer-file")).toHaveCount(15);
  await expect(page.locator(".composer textarea")).toBeInViewport({ ratio: 1 });
  const last = page.getByRole("button", { name: "Удалить вложение" }).last();
  await last.tap();
  // Waits for the removal before sending, so that exactly the 14 files left are in the message.
  await expect(page.locator(".composer-file")).toHaveCount(14);
  await page.getByRole("button", { name: "Отправить" }).tap();
  await expect(page.locator(".message-file")).toHaveCount(14);
});
