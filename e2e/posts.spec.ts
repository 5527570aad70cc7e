/*
 * Checks a guild's channel of posts from writing to deleting, and where the page stands as people
 * move between posts, comments and channels. The tests use the demo world: one person writes, and
 * another, in a browser context of his own, reads. Where many posts or early comments are needed,
 * they are put straight into the running service instead of being typed. Sessions are handed over
 * before the page opens, and the helper that opens the channel returns once a known post is
 * visible.
 */
import { readFile } from "node:fs/promises";
import type { Page, Route } from "@playwright/test";
import { signIn } from "../service/aService.testing";
import type { TestService } from "../service/aService.testing";
import { createChannel } from "../service/guilds/channels";
import { postMessage } from "../service/guilds/messages";
import { channels, guilds } from "../service/guilds/rows";
import { DEMO_PASSWORD } from "../service/world/demoAccounts";
import { expect, handSession, test } from "./service";

/**
 * Finds a card by any part of its text, so a title that begins another one would match both.
 */
const post = (page: Page, title: string) => page.locator(".post-card", { hasText: title });

/** The channel of posts in the demo world's first guild. */
async function openNews(page: Page, { origin }: TestService, name: string): Promise<void> {
  const person = await signIn(origin, `${name}@velmora.test`, DEMO_PASSWORD);
  await handSession(page.context(), person, origin);
  await page.goto("/guilds/1");
  await page.getByRole("link", { name: "новости" }).click();
  await expect(post(page, "Поход в субботу")).toBeVisible();
}

/** Who writes posts, and their channel. */
async function aWriter({ service, origin }: TestService) {
  const anna = await signIn(origin, "anna@velmora.test", DEMO_PASSWORD);
  const news = channels(service.world).find(({ name }) => name === "новости")!;
  return { anna, news };
}

test("a post is written, read, reacted to, talked about and deleted", async ({
  page,
  service,
  otherContext,
}) => {
  const other = await otherContext.newPage();
  // Both are opened before anything is written, so what the other page shows later has reached it
  // without a reload.
  await Promise.all([openNews(page, service, "anna"), openNews(other, service, "boris")]);
  // The reader is given no form for a new post.
  await expect(other.getByPlaceholder("Заголовок")).toHaveCount(0);

  const publish = page.getByRole("button", { name: "Опубликовать" });
  await page.getByPlaceholder("Заголовок").fill("Ночь кино");
  const body = page.getByPlaceholder("Текст поста");
  await body.fill("Смотрим ");
  await page.getByRole("button", { name: "Жирный" }).click();
  await page.keyboard.type("вместе");
  await expect(body).toHaveValue("Смотрим **вместе**");
  // Title and text alone are not enough; the button wakes up once a picture is chosen, and the
  // text file tried below doesn't count as one.
  await expect(publish).toBeDisabled();

  // What is half written waits in its channel.
  await page.getByRole("link", { name: "общий" }).click();
  await page.getByRole("link", { name: "новости" }).click();
  await expect(body).toHaveValue("Смотрим **вместе**");
  const chooser = page.locator(".new-post input[type=file]");
  const notes = { name: "notes.txt", mimeType: "text/plain", buffer: Buffer.from("x") };
  await chooser.setInputFiles(notes);
  await expect(page.getByText("Можно загружать только изображения.")).toBeVisible();
  await chooser.setInputFiles("public/logo.png");
  await expect(publish).toBeEnabled();
  // The link goes in through two small fields. Enter in them must add it to the text and leave the
  // post unpublished, though all that a post needs is there by now.
  await page.getByRole("button", { name: "Ссылка" }).click();
  await page.getByLabel("Введите ссылку").fill("velmora.test");
  await page.getByLabel("Текст ссылки").fill("афиша");
  await page.keyboard.press("Enter");
  // What was written before goes on at its end, and a link publishes nothing.
  await expect(body).toHaveValue("Смотрим **вместе**[афиша](velmora.test)");
  // Opens the emojis so that the check after publishing can show that they are closed along with
  // the post.
  await page.getByRole("button", { name: "Эмодзи" }).click();
  await publish.click();
  await expect(body).toHaveValue("");
  await expect(page.locator(".new-post-emojis")).toHaveCount(0);

  const seen = post(other, "Ночь кино");
  await expect(seen.locator("strong")).toHaveText("вместе");
  await seen.getByRole("button", { name: "Реакция" }).click();
  await other.getByRole("menuitem", { name: "🔥" }).click();
  await expect(post(page, "Ночь кино").getByRole("button", { name: "🔥 1" })).toBeVisible();

  await seen.getByRole("button", { name: "0 комментариев" }).click();
  // A small window, where the picture could easily push the comment out of sight. The ratio of 1
  // asks for the whole comment to be visible.
  await other.setViewportSize({ width: 390, height: 640 });
  await expect(other.locator(".comments .post-picture img")).toBeVisible();
  const field = other.getByPlaceholder("Написать комментарий...");
  await field.fill("Приду!");
  await field.press("Enter");
  await expect(other.locator(".comment")).toContainText("Приду!");
  await expect(other.locator(".comment"), "under the picture").toBeInViewport({ ratio: 1 });
  // The writer's page shows the new number on the card already, so the button is looked up by it.
  await post(page, "Ночь кино").getByRole("button", { name: "1 комментарий" }).click();
  await expect(page.locator(".comment")).toContainText("Приду!");
  await other.locator(".comment").getByRole("button", { name: "Редактировать" }).click();
  await expect(other.locator(".message-editor")).toBeInViewport({ ratio: 1 });
  await other.keyboard.type(" С пирогом");
  await other.keyboard.press("Enter");
  await expect(page.locator(".comment")).toContainText("Приду! С пирогом");
  await expect(other.locator(".comment"), "the keyboard goes on from there").toBeFocused();
  await page.getByRole("button", { name: "Назад" }).click();

  await post(page, "Ночь кино").getByRole("button", { name: "Редактировать" }).click();
  await expect(page.locator(".post-editor").getByLabel("Заголовок")).toBeFocused();
  await page.keyboard.press("Escape");
  // Leaving the editor without saving gives the focus back to the card, so someone using the
  // keyboard doesn't lose the place.
  await expect(post(page, "Ночь кино")).toBeFocused();
  // The way to it may stand at the lower edge.
  await post(page, "Ночь кино").evaluate((card) => card.scrollIntoView({ block: "end" }));
  await post(page, "Ночь кино").getByRole("button", { name: "Редактировать" }).click();
  await expect(page.locator(".post-editor form")).toBeInViewport({ ratio: 1 });
  // From here on the card has to be found by its new title, as the old one no longer matches.
  await page.locator(".post-editor").getByLabel("Заголовок").fill("Ночь без кино");
  await page.getByRole("button", { name: "Сохранить" }).click();
  await expect(other.getByText("Ночь без кино").first()).toBeVisible();
  await post(page, "Ночь без кино").getByRole("button", { name: "Редактировать" }).click();
  await page.locator(".post-editor").getByRole("button", { name: "Удалить" }).click();
  await expect(post(other, "Ночь без кино")).toHaveCount(0);
  // The other page had the comments of the deleted post open and must return to the list of posts.
  await expect(post(other, "Поход в субботу"), "whoever read its comments is back").toBeVisible();
});

test("a comment is shown to its writer, also when those before it come later", async ({
  page,
  service: running,
}) => {
  const { service } = running;
  const { anna, news } = await aWriter(running);
  // Sixty lines make the post far higher than the window, so its comments begin out of sight.
  const content = "Читайте\n".repeat(60);
  const { id } = postMessage(service, news, anna.id, { title: "Длинный", content });
  // A comment is a message that replies to the post, which is why the post's id is needed here.
  postMessage(service, news, anna.id, { content: "Первый", replyToId: id });
  // Waited for before the page opens, since its socket is made during the loading.
  const connected = page.waitForEvent("websocket");
  await openNews(page, running, "boris");
  const socket = await connected;
  let answer = (): void => {};
  // The function given to a promise runs at once, so `answer` already holds the real resolver when
  // it is called below.
  const isAnswered = new Promise<void>((resolve) => (answer = resolve));
  const answerLater = async (route: Route): Promise<void> => {
    await isAnswered;
    await route.continue();
  };
  // Holds back the first request for comments and lets later ones pass.
  await page.route("**/comments*", answerLater, { times: 1 });
  await post(page, "Длинный").getByRole("button", { name: "1 комментарий" }).click();
  // Begins to listen before the comment is sent, or its frame could go by unseen.
  const isHeard = socket.waitForEvent("framereceived", ({ payload }) => payload.includes("Второй"));
  await page.getByPlaceholder("Написать комментарий...").fill("Второй");
  await page.keyboard.press("Enter");
  await isHeard;
  // Released just now, so the older comment comes after the new one has been heard. The list then
  // grows above it, and the new one must still be in view.
  answer();
  await expect(page.locator(".comment", { hasText: "Второй" })).toBeInViewport({ ratio: 1 });
});

test("the way back from the comments leads to their post, and another channel begins at its top", async ({
  page,
  service: running,
}) => {
  const { service } = running;
  const { anna, news } = await aWriter(running);
  const guild = guilds(service.world).get(news.guildId)!;
  const others = createChannel(service, guild, { name: "архив", type: "post" });
  const picture = new File([await readFile("public/logo.png")], "луна.png", { type: "image/png" });
  // One upload serves all 24 posts, which share its address.
  const { fileUrl } = await anna.upload<{ fileUrl: string }>(
    `/messages/attachments/${news.id}`,
    picture,
  );
  for (const channel of [news, others]) {
    for (let number = 1; number <= 12; number += 1) {
      // The full stop keeps titles apart when they are searched by a part: "архив 1" would also
      // find "архив 12", while "архив 1." does not.
      const title = `${channel.name} ${number}.`;
      postMessage(service, channel, anna.id, { title, content: "Читайте", fileUrl });
    }
  }
  await openNews(page, running, "boris");
  // What was read a moment ago is there at once.
  const newest = post(page, "архив 12.");
  await page.getByRole("link", { name: "архив" }).click();
  await expect(newest).toBeVisible();
  await page.getByRole("link", { name: "новости" }).click();
  // The ninth from the newest, so it lies well down the list and the page has to scroll to reach
  // it.
  const read = post(page, "новости 4.");
  await read.getByRole("button", { name: "0 комментариев" }).click();
  await page.getByRole("button", { name: "Назад" }).click();
  // Coming back to the top of the list would leave this heading out of view.
  await expect(read.getByRole("heading")).toBeInViewport({ ratio: 1 });
  await page.getByRole("link", { name: "архив" }).click();
  // The place kept in one channel must not carry over to the other, which has to show its newest
  // post nearly whole.
  await expect(newest).toBeInViewport({ ratio: 0.9 });
});
