import { test as base, type BrowserContext, type Page } from "@playwright/test";
import { startTestService, type Client, type TestService } from "../service/aService.testing";
import type { Id, UserSummary } from "../src/core/records";

interface Fixtures {
  /** A service of the test's own, with the demo world. */
  service: TestService;
  /** A second browser, for a second person. */
  otherContext: BrowserContext;
}

export const test = base.extend<Fixtures>({
  // Playwright wants a destructured argument even where nothing is taken from it.
  // oxlint-disable-next-line no-empty-pattern
  service: async ({}, provide) => {
    const service = await startTestService({ world: "demo" });
    await provide(service);
    await service.close();
  },
  baseURL: async ({ service }, provide) => provide(service.origin),
  otherContext: async ({ browser, baseURL }, provide) => {
    const context = await browser.newContext({ baseURL });
    await provide(context);
    await context.close();
  },
});

export { expect } from "@playwright/test";

/** Lets the browser go on with somebody's session, without the sign-in page. */
export async function handSession(
  context: BrowserContext,
  { cookies }: Client,
  url: string,
): Promise<void> {
  await context.addCookies([...cookies].map(([name, value]) => ({ name, value, url })));
}

export async function signIn(page: Page, email: string, password: string): Promise<void> {
  await page.goto("/login");
  await page.getByLabel("Email").fill(email);
  await page.getByLabel("Пароль", { exact: true }).fill(password);
  await page.keyboard.press("Enter");
  await page.waitForURL("**/homepage");
}

export async function befriend(one: Client, other: Client): Promise<void> {
  const { username } = await one.get<UserSummary>(`/users/${other.id}`);
  const { id } = await one.post<{ id: Id }>("/friends/request", { username });
  await other.post(`/friends/accept/${id}`);
}
