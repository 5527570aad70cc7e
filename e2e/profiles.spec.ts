/*
 * Walks two signed-in browsers through a friendship, from the request on one profile card to the
 * acceptance on the other. Both people first write into a shared channel, because the cards are
 * opened by pressing an author's name there. The last part follows the card across pages: it must
 * go when its page is left, by a link or by going back.
 */
import { aGuild } from "../service/aService.testing";
import type { Channel } from "../src/core/records";
import { expect, handSession, test } from "./service";

test("two people become friends on each other's cards", async ({
  context,
  page,
  service,
  otherContext,
}) => {
  const [ira, boris] = await service.people("Ира", "Борис");
  const guild = await aGuild(boris, ira);
  const [channel] = await boris.get<Channel[]>(`/channels/${guild.id}`);
  for (const [who, content] of [
    [ira, "Всем привет"],
    [boris, "И тебе"],
  ] as const) {
    // Each message is settled before the next person writes, which keeps their order fixed.
    const gateway = await who.connect();
    gateway.emit("message.send", { channelId: channel!.id, content });
    await gateway.settled();
  }
  await handSession(context, ira, service.origin);
  await handSession(otherContext, boris, service.origin);
  const his = await otherContext.newPage();
  const address = `/guilds/${guild.id}?channel=${channel!.id}`;
  await page.goto(address);
  await page.getByRole("button", { name: "Борис" }).first().click();
  const herCard = page.getByRole("dialog", { name: "Борис" });
  await herCard.getByRole("button", { name: "+ Добавить в друзья" }).click();
  await expect(herCard.getByText("Запрос отправлен")).toBeVisible();

  await his.goto(address);
  await his.getByRole("button", { name: "Ира" }).first().click();
  await his.getByRole("dialog", { name: "Ира" }).getByRole("button", { name: "Принять" }).click();
  await expect(his.getByText("✓ В друзьях")).toBeVisible();
  // Her page hasn't been reloaded, so the open card must have heard of the acceptance by itself.
  await expect(herCard.getByText("✓ В друзьях")).toBeVisible();

  await herCard.getByRole("button", { name: "Личные сообщения" }).click();
  await page.waitForURL("**/dm/*");
  await expect(herCard).toHaveCount(0);
  await page.getByRole("heading").getByRole("button", { name: "Борис" }).click();
  await expect(herCard).toBeVisible();
  await page.goBack();
  await page.waitForURL("**/guilds/*");
  await expect(herCard, "it lies over no other page").toHaveCount(0);
});
