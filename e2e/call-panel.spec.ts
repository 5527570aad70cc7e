/*
 * Checks the call panel in the taskbar during a real voice connection with the browser's made-up
 * devices. The test joins a voice channel of a guild, measures at three window widths that the
 * parts lie side by side, and then works the microphone from the panel. A wrapper around
 * `getUserMedia` leaves a mark in the document at each capture, which shows whether a change of
 * volume opened the microphone again.
 */
import type { Page } from "@playwright/test";
import { aGuild } from "../service/aService.testing";
import { expect, handSession, test } from "./service";

test.use({
  // Keeps the launch options that were given but replaces their `args` as a whole.
  launchOptions: async ({ launchOptions }, provide) => {
    const args = [
      "--use-fake-device-for-media-stream",
      "--use-fake-ui-for-media-stream",
      "--allow-loopback-in-peer-connection",
    ];
    await provide({ ...launchOptions, args });
  },
});

/** Where the parts of the taskbar begin and end, from the left. */
async function edges(page: Page): Promise<number[]> {
  const parts = page.locator(
    ".taskbar, .taskbar-navigation, .taskbar-call, .taskbar-call-controls, .taskbar-zone.is-end",
  );
  // `evaluateAll` delivers the elements in the order of the document and not of the selector. The
  // names fit as long as the markup has bar, navigation, panel, controls and end in that order.
  const [bar, navigation, panel, controls, end] = await parts.evaluateAll((elements) =>
    elements.map((element) => element.getBoundingClientRect()),
  );
  // Listed as they should follow from left to right, with the controls inside the panel. Where two
  // parts overlap, a later number is smaller than an earlier one.
  return [
    navigation!.right,
    panel!.left,
    controls!.left,
    controls!.right,
    panel!.right,
    end!.left,
    end!.right,
    bar!.right,
  ];
}

test("a running call fits into the taskbar and is steered from there", async ({
  page,
  service,
}) => {
  const [lev] = await service.people("Лев");
  const guild = await aGuild(lev);
  await handSession(page.context(), lev, service.origin);
  await page.addInitScript(() => {
    const { mediaDevices } = navigator;
    const capture = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = (constraints) => {
      // The mark starts out undefined, so the first capture leaves "undefined|". That does no
      // harm, as the text is only compared with an earlier reading of itself.
      document.documentElement.dataset.captures += "|";
      return capture(constraints);
    };
  });
  await page.goto(`/guilds/${guild.id}`);
  await page.getByText("Голосовой", { exact: true }).click();
  await expect(page.getByRole("button", { name: /^Качество связи · Пинг/ })).toBeVisible();

  for (const width of [1440, 1000, 721]) {
    await page.setViewportSize({ width, height: 760 });
    await expect(page.getByTitle("Вернуться к звонку")).toBeVisible();
    const places = await edges(page);
    // Rising order means that nothing overlaps. The copy is needed because `sort` works in place
    // and would otherwise change the measured list too.
    expect(places, `${width} px`).toEqual([...places].sort((left, right) => left - right));
  }

  await page.getByRole("button", { name: "Настройки звонка" }).click();
  const captures = () => page.evaluate(() => document.documentElement.dataset.captures);
  const before = await captures();
  const level = page.getByRole("slider", { name: "Громкость микрофона" });
  const { x, y, width, height } = (await level.boundingBox())!;
  await page.mouse.move(x + width * 0.48, y + height / 2);
  await page.mouse.down();
  // Twenty steps send a row of values through the slider, and a capture opened for any of them
  // would lengthen the mark.
  await page.mouse.move(x + width * 0.9, y + height / 2, { steps: 20 });
  await page.mouse.up();
  expect(Number(await level.inputValue())).toBeGreaterThan(1.7);
  expect(await captures(), "another gain needs no other microphone").toBe(before);

  await level.fill("0");
  await page.keyboard.press("Escape");
  // With the volume at zero, switching the microphone on cannot make anybody heard, so the page
  // has to say why.
  await page.locator(".taskbar-call").getByRole("button", { name: "Включить микрофон" }).click();
  await expect(page.getByText("Громкость микрофона стоит на нуле.")).toBeVisible();
  await page.getByRole("button", { name: "Отключиться" }).click();
  await expect(page.locator(".taskbar-call")).toHaveCount(0);
});
