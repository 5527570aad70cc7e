import type { Locator, Page } from "@playwright/test";
import { channelsOf, createChannel } from "../service/guilds/channels";
import { createGuild } from "../service/guilds/founding";
import { addMember } from "../service/guilds/members";
import { messages, postMessage } from "../service/guilds/messages";
import type { ChannelRow } from "../service/guilds/rows";
import { users } from "../service/accounts/users";
import type { TestService } from "../service/aService.testing";
import type { Id } from "../src/core/records";
import { expect, handSession, test } from "./service";

test.use({
  launchOptions: async ({ launchOptions }, provide) => {
    const args = ["--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"];
    await provide({ ...launchOptions, args });
  },
});

const field = (page: Page): Locator => page.locator(".composer textarea");

/** A guild of two with two text channels; the page belongs to the reader, who has the first one open. */
async function aReader(page: Page, running: TestService) {
  const { service } = running;
  const [writer, reader] = await running.people("Писатель", "Читатель");
  const guild = createGuild(service, users(service.world).get(writer.id)!, { name: "Читальня" });
  addMember(service, guild, reader.id);
  const channel = channelsOf(service, guild).find(({ name }) => name === "общий")!;
  const otherChannel = createChannel(service, guild, { name: "второй", type: "text" });
  const write = (to: ChannelRow, count: number): void => {
    for (let number = 1; number <= count; number += 1) {
      postMessage(service, to, writer.id, { content: `Строка ${number} из ${count}` });
    }
  };
  await handSession(page.context(), reader, running.origin);
  return {
    channel,
    otherChannel,
    write,
    /** Until the gateway is up there is no connection to lose. */
    open: async (): Promise<void> => {
      await page.goto(`/guilds/${guild.id}?channel=${channel.id}`);
      await expect.poll(() => service.gateway.connectedUserIds().has(reader.id)).toBe(true);
    },
    idsIn: (row: ChannelRow): Id[] =>
      messages(service.world)
        .filter(({ channelId }) => channelId === row.id)
        .map(({ id }) => id),
  };
}

/** Ends every connection of the page, and refuses each new one until the result is called. */
async function cutOff(page: Page): Promise<() => Promise<void>> {
  const context = page.context();
  let refused = 0;
  page.on("websocket", (connection) => connection.on("socketerror", () => (refused += 1)));
  await context.setOffline(true);
  return async () => {
    await expect.poll(() => refused, { timeout: 15_000 }).toBeGreaterThan(1);
    await context.setOffline(false);
  };
}

/** Scrolls up from the list's end until so many messages have come by, and gives their ids from the top. */
async function readUpwards(page: Page, count: number): Promise<Id[]> {
  const seen: Id[] = [];
  const list = page.locator(".message-list-scroller > div");
  await list.hover();
  await expect
    .poll(
      async () => {
        const drawn = await list.evaluate((element) =>
          [...element.querySelectorAll("[id^=message-]")].map(({ id }) => Number(id.slice(8))),
        );
        seen.unshift(...drawn.filter((id) => !seen.includes(id)));
        await page.mouse.wheel(0, -400);
        return seen.length;
      },
      { intervals: [20], timeout: 20_000 },
    )
    .toBe(count);
  return seen;
}

test("what others write while the connection is closed and refused is all there afterwards", async ({
  page,
  service,
}) => {
  test.slow();
  const { open, channel, write, idsIn } = await aReader(page, service);
  write(channel, 70);
  await open();
  await expect(page.getByText("Строка 70 из 70")).toBeInViewport();

  const reconnect = await cutOff(page);
  write(channel, 200);
  await reconnect();
  await expect(page.getByText("Строка 200 из 200")).toBeInViewport({ timeout: 15_000 });
  write(channel, 3);
  await expect(page.getByText("Строка 3 из 3")).toBeInViewport();
  const ids = idsIn(channel);
  expect(await readUpwards(page, ids.length)).toEqual(ids);
});

test("what the reader writes meanwhile stays in the field, and goes out once", async ({
  page,
  service,
}) => {
  test.slow();
  const { open, channel, idsIn } = await aReader(page, service);
  await open();
  await expect(field(page)).toBeEnabled();
  const reconnect = await cutOff(page);
  await field(page).fill("Слышно?");
  await expect(async () => {
    await field(page).press("Enter");
    await expect(page.getByTitle("Отправить")).toHaveAttribute("aria-busy", "true");
  }).toPass();
  await expect(field(page)).toHaveValue("Слышно?");
  await reconnect();
  await expect(page.locator(".message")).toHaveText(/Слышно\?/, { timeout: 15_000 });
  await expect(field(page)).toHaveValue("");
  expect(idsIn(channel)).toHaveLength(1);
});

test("a file waits in its channel, and a recorded voice can be heard", async ({
  page,
  service,
}) => {
  const { open, channel, otherChannel, idsIn } = await aReader(page, service);
  await open();
  const chooser = page.waitForEvent("filechooser");
  await page.getByTitle("Прикрепить файл").click();
  await (await chooser).setFiles({ name: "чай.txt", mimeType: "text/plain", buffer: Buffer.of(1) });
  const file = page.locator(".composer").getByText("чай.txt");
  await expect(file).toBeVisible();
  await page.getByRole("link", { name: "второй" }).click();
  await expect(file).toHaveCount(0);

  await page.getByTitle("Голосовое сообщение").click();
  await expect(page.locator(".composer-recording")).toContainText("0:01");
  await page.getByTitle("Остановить запись").click();
  const player = page.locator(".message audio");
  await expect(player).toHaveCount(1);
  await expect
    .poll(() => player.evaluate((audio: HTMLAudioElement) => audio.readyState))
    .toBeGreaterThan(0);
  expect(idsIn(otherChannel)).toHaveLength(1);

  await page.getByRole("link", { name: "общий" }).click();
  await expect(file).toBeVisible();
  expect(idsIn(channel)).toHaveLength(0);
});
