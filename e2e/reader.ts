/*
 * Sets up a guild for tests of reading: a writer, a reader and two text channels, made directly in
 * the running service and not through its pages. The reader's session goes into the given page's
 * context, but nothing is loaded until the test calls open, so messages can be written before or
 * after that.
 */
import type { Page } from "@playwright/test";
import { users } from "../service/accounts/users";
import type { TestService } from "../service/aService.testing";
import { channelsOf, createChannel } from "../service/guilds/channels";
import { createGuild } from "../service/guilds/founding";
import { addMember } from "../service/guilds/members";
import { messages, postMessage } from "../service/guilds/messages";
import type { ChannelRow } from "../service/guilds/rows";
import type { Id } from "../src/core/records";
import { expect, handSession } from "./service";

/** A guild of two with two text channels; the page belongs to the reader, who has the first one open. */
export async function aReader(page: Page, running: TestService) {
  const { service } = running;
  const [writer, reader] = await running.people("Писатель", "Читатель");
  const guild = createGuild(service, users(service.world).get(writer.id)!, { name: "Читальня" });
  addMember(service, guild, reader.id);
  // This channel comes with the new guild, so it is looked up and not created.
  const channel = channelsOf(service, guild).find(({ name }) => name === "общий")!;
  const otherChannel = createChannel(service, guild, { name: "второй", type: "text" });
  // Numbers run from 1, so a count of 3 gives "Строка 1 из 3" to "Строка 3 из 3"; a count of 0
  // writes nothing.
  const write = (to: ChannelRow, count: number): void => {
    for (let number = 1; number <= count; number += 1) {
      postMessage(service, to, writer.id, { content: `Строка ${number} из ${count}` });
    }
  };
  // Filtered anew at each call, so the ids and texts include what was written since.
  const rowsIn = (row: ChannelRow) =>
    messages(service.world).filter(({ channelId }) => channelId === row.id);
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
    idsIn: (row: ChannelRow): Id[] => rowsIn(row).map(({ id }) => id),
    textsIn: (row: ChannelRow): string[] => rowsIn(row).map(({ content }) => content),
  };
}
