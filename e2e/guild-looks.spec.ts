import { aReader } from "./reader";
import { expect, test } from "./service";

test("the mark of the keyboard goes round a whole message, its header included", async ({
  page,
  service,
}) => {
  const { open } = await aReader(page, service);
  await open();
  await page.locator(".composer textarea").fill("Привет");
  await page.keyboard.press("Enter");
  const message = page.locator(".message", { hasText: "Привет" });
  await message.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Редактировать" }).click();
  await page.keyboard.press("Escape");
  await expect(message).toBeFocused();
  expect(await message.evaluate(ringOf)).toEqual({ style: "solid", isRoundAll: true });
});

function ringOf(message: Element) {
  const { outlineStyle, top } = getComputedStyle(message, "::before");
  const ringTop = message.getBoundingClientRect().top + Number.parseFloat(top);
  const parts = [...message.querySelectorAll("*")].map((part) => part.getBoundingClientRect().top);
  return { style: outlineStyle, isRoundAll: ringTop <= Math.min(...parts) };
}

test("on a phone a recording has the row to itself", async ({ page, service }) => {
  await page.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = () =>
      Promise.resolve(new AudioContext().createMediaStreamDestination().stream);
  });
  await page.setViewportSize({ width: 390, height: 844 });
  const { open } = await aReader(page, service);
  await open();
  await page.getByTitle("Голосовое сообщение").click();
  await expect(page.getByTitle("Остановить запись")).toBeInViewport({ ratio: 1 });
  const widthOf = async (part: string) => (await page.locator(part).boundingBox())!.width;
  const share = (await widthOf(".composer-recording")) / (await widthOf(".composer-row"));
  expect(share).toBeGreaterThan(0.9);
  await page.getByTitle("Отменить").click();
  await expect(page.locator(".composer textarea")).toBeVisible();
});
