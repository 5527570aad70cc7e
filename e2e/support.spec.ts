/*
 * Plays both sides of the support chat, a user on the support page and staff in the panel, and
 * checks what each of them sees without asking for it. Where one side is enough, the test opens
 * tickets and writes answers directly in the service. Drafts, notices and answers on their way are
 * followed through reloads and moves between pages, since text must be neither lost nor sent
 * twice. The small helpers find the same parts on either side's page.
 */
import type { BrowserContext, Page } from "@playwright/test";
import { openTicket, writeToTicket } from "../service/admin/tickets";
import type { TestService } from "../service/aService.testing";
import { expect, handSession, test } from "./service";

const isPhone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

/** Борис asks, Ада is a member of staff; each has a browser. */
async function userAndStaff(service: TestService, user: BrowserContext, staff: BrowserContext) {
  const boris = await service.person("Борис");
  const ada = await service.person("Ада", { staff: true });
  // Each session belongs to a browser context, so a page that is opened in it later is signed in
  // from the start.
  await handSession(user, boris, service.origin);
  await handSession(staff, ada, service.origin);
  return { boris, ada };
}

/**
 * Matches one row for each ticket. With several tickets it has to be narrowed by subject before a
 * click, because Playwright refuses to click when more than one element matches.
 */
const list = (page: Page) => page.locator(".row", { hasText: "#" });
/**
 * The field has another placeholder for staff than for the user; matching both lets one helper
 * serve either page.
 */
const answer = (page: Page) => page.getByPlaceholder(/^(Ваш ответ|Ответ пользователю)\.\.\.$/);
const said = (page: Page, text: string) => page.locator(".ticket-message", { hasText: text });

test("a user and staff hear each other at once, from the first word to the last", async ({
  page,
  context,
  otherContext,
  service,
}) => {
  await userAndStaff(service, context, otherContext);
  // The panel is open before the ticket exists, so what it shows of the new ticket has to arrive
  // by itself.
  const panel = await otherContext.newPage();
  await panel.goto("/apanel");
  await page.goto("/support");
  await page.getByPlaceholder("Тема").fill("Не слышно");
  await page.getByPlaceholder("Опишите проблему").fill("Порядок такой:\n  1. вхожу;\n  2. тишина.");
  await page.getByRole("button", { name: "Отправить" }).click();
  await expect(page.getByText("Тикет создан.")).toBeVisible();

  // The badge leads to the ticket, and so does the toast.
  const badge = panel.getByRole("navigation").getByText("1", { exact: true });
  await expect(badge.first()).toBeVisible();
  await panel.getByRole("button", { name: "Новый тикет в поддержке" }).click();
  await expect(panel).toHaveURL(/tab=support&ticket=\d+$/);
  // Opening the ticket counts as having read it.
  await expect(badge).toHaveCount(0);
  await expect(said(panel, "1. вхожу;")).toHaveText(
    "Борис" + "Порядок такой:\n  1. вхожу;\n  2. тишина.",
  );

  await list(page).click();
  // Left unfinished on purpose: the answer of staff arrives meanwhile and must not wipe the draft.
  await answer(page).fill("Наполовину");
  await answer(panel).fill("А сейчас?");
  await answer(panel).press("Enter");
  await expect(said(page, "А сейчас?")).toContainText("Агент поддержки");
  await expect(answer(panel)).toHaveValue("");
  await expect(answer(page)).toHaveValue("Наполовину");

  // Staff's page reads the ticket again after each answer: only one that rests learns nothing.
  await panel.reload();
  await expect(said(panel, "А сейчас?")).toBeVisible();
  // Reading has to be over before the user closes the ticket. A read that finished later would
  // show it as closed, and the refused answer below could not be tried.
  await panel.waitForLoadState("networkidle");
  await page.getByRole("button", { name: "Проблема решена" }).click();
  await expect(answer(page)).toBeDisabled();
  // Nothing tells staff that the ticket was closed: the answer is refused and stays.
  await answer(panel).fill("Рада помочь");
  await panel.getByRole("button", { name: "Отправить" }).click();
  await expect(panel.getByRole("alert").filter({ hasText: "закрыто" })).toBeVisible();
  await expect(answer(panel)).toBeDisabled();
  // The refused text stays in the disabled field, so that reopening the ticket is enough to send
  // it with Enter.
  await expect(answer(panel)).toHaveValue("Рада помочь");
  await panel.getByLabel("Статус тикета").selectOption("Открыт");
  await expect(answer(panel)).toBeEnabled();
  await answer(panel).press("Enter");
  await expect(said(page, "Рада помочь")).toBeVisible();
  await expect(answer(page)).toBeEnabled();
});

test("a notice leads to its ticket, also on the page that shows another one", async ({
  page,
  context,
  otherContext,
  service,
}) => {
  const { boris, ada } = await userAndStaff(service, context, otherContext);
  const tickets = ["Первый", "Второй"].map((subject) =>
    openTicket(service.service, boris.id, subject, "Вопрос"),
  );
  await page.goto(`/support?ticket=${tickets[0]!.id}`);
  await expect(said(page, "Вопрос")).toBeVisible();
  await answer(page).fill("Черновик");
  // Written while the page shows the first ticket with a draft in it, so the notice has to lead
  // from one ticket to the other.
  writeToTicket(service.service, tickets[1]!, ada.id, "Ответ на второй");
  await page.getByRole("button", { name: "Ответ поддержки" }).click();
  await expect(page.getByRole("heading", { name: "Второй" })).toBeVisible();
  await expect(said(page, "Ответ на второй")).toBeVisible();
  // The draft belongs to the first ticket and must not turn up in the field of the second.
  await expect(answer(page)).toHaveValue("");

  await list(page).filter({ hasText: "Первый" }).click();
  await expect(answer(page)).toHaveValue("Черновик");
  // Leaves the ticket for the form of a new one before the reload. The page comes back with that
  // form, so the draft found afterwards must have outlasted the page itself.
  await page.getByRole("button", { name: "Создать тикет" }).click();
  await page.reload();
  await expect(page.getByPlaceholder("Опишите проблему")).toBeVisible();
  await list(page).filter({ hasText: "Первый" }).click();
  await expect(answer(page), "after a reload of the page").toHaveValue("Черновик");
});

test("an answer on its way is not sent again by who has looked elsewhere meanwhile", async ({
  page,
  context,
  service,
}) => {
  const boris = await service.person("Борис");
  const ticket = openTicket(service.service, boris.id, "Звук", "Вопрос");
  await handSession(context, boris, service.origin);
  let letThrough = (): void => {};
  const isLetThrough = new Promise<void>((resolve) => (letThrough = resolve));
  // Holds the message before it reaches the service, so until letThrough() is called nobody but
  // the page knows about it.
  await page.route("**/support/tickets/*/messages*", async (route) => {
    await isLetThrough;
    await route.continue();
  });
  await page.goto("/homepage");
  await page.getByRole("button", { name: "Написать в поддержку" }).click();
  await list(page).click();
  await answer(page).fill("Один раз");
  await answer(page).press("Enter");
  await page.goBack();
  await page.waitForURL("**/homepage");
  await page.goForward();
  await expect(said(page, "Вопрос")).toBeVisible();
  // The second Enter for the same text. The page has to remember across going back and forward
  // that the first is still under way.
  await answer(page).press("Enter");
  letThrough();
  await expect(said(page, "Один раз")).toBeVisible();
  await expect(answer(page)).toHaveValue("");
  // The question and one answer; a third message would mean that the answer was sent twice. The
  // ticket is read straight from the service's record.
  expect(ticket.messages).toHaveLength(2);
});

test.describe("on a phone", () => {
  // These options belong to the browser context, so they are set for the group before its page is
  // made.
  test.use(isPhone);

  test("the list and the ticket have the screen in turn", async ({ page, context, service }) => {
    const boris = await service.person("Борис");
    openTicket(service.service, boris.id, "Звук", "Вопрос");
    await handSession(context, boris, service.origin);
    await page.goto("/support");
    await list(page).click();
    await expect(list(page)).toBeHidden();
    // The ratio of 1 asks for the whole field to be in sight, not just an edge of it.
    await expect(answer(page)).toBeInViewport({ ratio: 1 });
    await page.getByRole("button", { name: "Ваши тикеты" }).click();
    await expect(list(page)).toBeVisible();
  });
});
