/*
 * Measures what a stylesheet can spoil without any error: a focus ring that leaves out part of a
 * message, and rows that crowd or overflow a window 390 pixels wide. The numbers come from
 * computed styles and bounding boxes in the running page, not from class names. Two tests prepare
 * their page through the shared reader helper; the third hands the sessions of two people to one
 * browser context, one after the other, and loads a page after each.
 */
import { signIn } from "../service/aService.testing";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { aReader } from "./reader";
import { befriend, expect, handSession, test } from "./service";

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
  // The editor is opened only to be left: Escape must hand the focus back to the message, and the
  // ring measured below depends on that focus.
  await page.keyboard.press("Escape");
  await expect(message).toBeFocused();
  expect(await message.evaluate(ringOf)).toEqual({ style: "solid", isRoundAll: true });
});

/**
 * Runs inside the page, so it can use nothing from outside its own body. A pseudo-element has no
 * box to ask for, so its top edge is the message's top plus the computed `top`: 100 and "-4px"
 * give 96, and no descendant may then begin above 96.
 */
function ringOf(message: Element) {
  const { outlineStyle, top } = getComputedStyle(message, "::before");
  const ringTop = message.getBoundingClientRect().top + Number.parseFloat(top);
  const parts = [...message.querySelectorAll("*")].map((part) => part.getBoundingClientRect().top);
  return { style: outlineStyle, isRoundAll: ringTop <= Math.min(...parts) };
}

test("on a phone a recording has a row to itself, and the field stays in use", async ({
  page,
  service,
}) => {
  await page.addInitScript(() => {
    // A silent stream takes the microphone's place, so recording needs no device. The replacement
    // has to be in place before the page's own scripts run, hence an init script.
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
  const field = page.locator(".composer textarea");
  await field.click();
  await page.keyboard.type("Ещё и словами");
  await expect(field).toHaveValue("Ещё и словами");
  expect(await widthOf(".composer textarea")).toBeGreaterThan(150);
  await expect(page.getByTitle("Отправить")).toBeInViewport({ ratio: 1 });
});

test("on a phone a long name pushes nothing out of the window", async ({ page, service }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  const anna = await signIn(service.origin, "anna@velmora.test", DEMO_PASSWORD);
  const ira = await service.person("Ира");
  await anna.patch("/users/me", { username: "W".repeat(32) });
  await befriend(anna, ira);
  await anna.post("/invites/1/invite-friend", { friendId: ira.id });
  // Looks at descendants, as one of them can stick out while the list itself keeps its width. An
  // empty list would give -Infinity, so wait for its content before measuring.
  const edgeOf = (list: string) =>
    page.locator(list).evaluate((element) => {
      const parts = [...element.querySelectorAll("*")];
      return Math.max(...parts.map((part) => part.getBoundingClientRect().right));
    });

  await handSession(page.context(), ira, service.origin);
  await page.goto("/guilds?tab=invites");
  await expect(page.getByRole("button", { name: "Принять" })).toBeVisible();
  expect(await edgeOf(".directory-invites")).toBeLessThan(390);

  await handSession(page.context(), anna, service.origin);
  await page.goto("/guilds/1");
  await page.getByRole("button", { name: "Каналы" }).click();
  await page.getByRole("link", { name: "новости" }).click();
  await page.getByRole("button", { name: "3 комментария" }).first().click();
  await page.getByPlaceholder("Написать комментарий...").fill("Иду");
  await page.keyboard.press("Enter");
  // Three comments were there before, so the fourth is Anna's own, and the measurement below
  // includes her long name.
  await expect(page.locator(".comment")).toHaveCount(4);
  expect(await edgeOf(".comment-list")).toBeLessThan(390);
});
