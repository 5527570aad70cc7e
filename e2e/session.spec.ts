import { expect, test } from "./service";

test("a lost connection keeps the user, a session ended elsewhere signs out", async ({
  context,
  page,
}) => {
  await context.request.post("/api/auth/register", {
    data: { email: "new@velmora.test", username: "Новенькая", password: "long enough" },
  });
  let connections = 0;
  page.on("websocket", (gateway) => gateway.once("framereceived", () => (connections += 1)));
  await page.goto("/homepage");
  await expect.poll(() => connections).toBe(1);

  await context.setOffline(true);
  const refused = page.waitForEvent("requestfailed", (request) => request.url().endsWith("/me"));
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await refused;
  await context.setOffline(false);
  await expect.poll(() => connections).toBe(2);
  expect(new URL(page.url()).pathname).toBe("/homepage");

  const cookies = await context.cookies();
  const token = cookies.find(({ name }) => name === "csrf_token")?.value ?? "";
  await context.request.post("/api/auth/logout", { headers: { "X-CSRF-Token": token } });
  await page.waitForURL("**/login");
});
