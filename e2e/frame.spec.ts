import { gzipSync } from "node:zlib";
import { expect, signIn, test } from "./service";

/** What a new visitor waits for before the sign-in can be used. */
const SIGN_IN_BUDGET = 150 * 1024;

test("the sign-in comes without the signed-in part of the client", async ({ page }) => {
  const scripts: Promise<Buffer>[] = [];
  page.on("response", (response) => {
    if (response.request().resourceType() === "script") scripts.push(response.body());
  });
  await page.goto("/login", { waitUntil: "networkidle" });
  await expect(page.getByRole("button", { name: "Войти" })).toBeEnabled();
  const sizes = (await Promise.all(scripts)).map((script) => gzipSync(script).length);
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThan(SIGN_IN_BUDGET);
});

test("the frame and its page appear together, after at most one loading page", async ({ page }) => {
  await page.addInitScript(() => {
    const drawn: string[] = [];
    Object.assign(window, { drawn });
    new MutationObserver((changes) => {
      for (const node of changes.flatMap((change) => [...change.addedNodes])) {
        if (!(node instanceof Element)) continue;
        if (node.matches(".loading-page")) drawn.push("loading");
        if (node.matches(".app-shell")) {
          drawn.push(node.querySelector(".loading-page") ? "frame without its page" : "frame");
        }
      }
    }).observe(document, { childList: true, subtree: true });
  });
  const drawn = () => page.evaluate(() => (window as unknown as { drawn: string[] }).drawn);

  await signIn(page, "boris@velmora.test", "velmora-demo");
  await expect(page.getByTitle("Выйти")).toBeVisible();
  expect((await drawn()).join(" then ")).toMatch(/^(loading then )?frame$/);
  await page.goto("/settings");
  await expect(page.getByTitle("Выйти")).toBeVisible();
  expect(await drawn()).toEqual(["loading", "frame"]);
});

test("the taskbar's menus open above it, and the phone has a bar of its own", async ({ page }) => {
  await page.setViewportSize({ width: 721, height: 700 });
  await signIn(page, "boris@velmora.test", "velmora-demo");
  const bar = await page.locator(".taskbar").boundingBox();
  for (const opener of ["Добавить быстрый доступ", "Выбрать статус"]) {
    await page.getByRole("button", { name: opener }).click();
    const menu = await page.locator(".taskbar-popup").boundingBox();
    expect(menu!.y + menu!.height).toBeLessThan(bar!.y);
    expect(menu!.x).toBeGreaterThanOrEqual(0);
    expect(menu!.x + menu!.width).toBeLessThanOrEqual(721);
    await page.keyboard.press("Escape");
    await expect(page.getByRole("button", { name: opener })).toBeFocused();
  }

  await page.setViewportSize({ width: 720, height: 700 });
  await expect(page.getByTitle("Чаты")).toBeVisible();
  await expect(page.locator(".taskbar")).toHaveCount(0);
});
