/*
 * Runs the client with a simulated desktop shell and checks what passes between them: log lines,
 * window title and buttons, staff access, games, notifications and updates. Each test calls
 * inDesktopShell before the first page load, giving the answers the shell is to return where they
 * matter. From then on calls reads back what the page asked of the shell, and tell plays an event
 * from the shell to the page. Where the service has a part, a second person on its gateway hears
 * or causes the news.
 */
import { guilds } from "../service/guilds/rows";
import type { Dialog } from "../src/core/records";
import { inDesktopShell } from "./desktopShell";
import { expect, handSession, signIn, test } from "./service";

const bar = ".window-title-bar";

test("the page's log joins the shell's", async ({ page }) => {
  const shell = await inDesktopShell(page, {
    getRuntimeInfo: {
      releaseChannel: "beta",
      version: "2.1.0",
      buildNumber: "77",
      buildHash: "abc",
      engineVersion: "140",
      capabilities: { getLastCrash: true },
    },
  });
  const printed: string[] = [];
  // Listens before the page loads, so that no early line is lost.
  page.on("console", (message) => printed.push(message.text()));
  await page.goto("/login");
  const levels = ["debug", "info", "warn", "error"];
  const info = { ts: expect.any(Number), level: "info" };
  const build =
    "[BUILD INFO] Release Channel: beta, Build Number: 77, Version: 2.1.0, Version Hash: abc";
  // A call is kept as its name followed by its arguments, in the order made, and a subscription
  // such as onDevLog as its name alone. The order matters: the log is configured before the first
  // entry is written.
  const start = [
    ["getRuntimeInfo"],
    ["onDevLog"],
    ["setDevLogConfig", { enabled: true, levels, scopes: [] }],
    ...[
      { ...info, scope: "default", message: build },
      { ...info, scope: "DesktopRuntime", message: "Framework n/a, Engine 140, Runtime n/a" },
      { ...info, scope: "ProcessUtilsDesktop", message: "setMemoryInformation not available." },
      { ...info, scope: "AppCrashedFatalReport", message: "getLastCrash available." },
      { ...info, scope: "Routing/Bootstrap", message: `Renderer bootstrapped at ${page.url()}` },
    ].map((entry) => ["writeDevLog", entry]),
  ];
  const calls = () => shell.calls("getRuntimeInfo", "onDevLog", "setDevLogConfig", "writeDevLog");
  // The page has more to say later.
  await expect.poll(async () => (await calls()).slice(0, start.length)).toEqual(start);

  await shell.tell("onDevLog", { level: "warn", message: "Окно скрыто" });
  // The line must have reached the console before the written entries are read, or its absence
  // there would prove nothing. Sent back, it would make the two logs feed each other.
  await expect.poll(() => printed).toContain("[DesktopMain] Окно скрыто");
  const written = JSON.stringify(await shell.calls("writeDevLog"));
  expect(written, "what came from the shell doesn't go back").not.toContain("DesktopMain");
});

test("the window is named and steered by the page", async ({ page, service }) => {
  // The blanks around the version must be gone where the page shows it as "v2.1.0". An empty
  // window state counts as not maximized, so the button first offers to maximize.
  const shell = await inDesktopShell(page, { getAppVersion: " 2.1.0 ", getWindowState: {} });
  await page.goto("/login");
  await expect(page.getByText("DESKTOP v2.1.0")).toBeVisible();
  await expect(page.locator(bar)).toHaveText("Авторизация");

  await page.getByRole("button", { name: "Развернуть" }).click();
  // The test reports the new state itself, and the same button then offers to restore.
  await shell.tell("onWindowState", { maximized: true });
  await page.getByRole("button", { name: "Восстановить" }).click();
  // A double click on the title works like the button, which makes the third toggleMaximize
  // expected below.
  await page.getByText("Авторизация").dblclick();
  await page.getByRole("button", { name: "Свернуть" }).click();
  await page.getByRole("button", { name: "Закрыть" }).click();
  expect(await shell.calls("minimize", "toggleMaximize", "close")).toEqual([
    ["toggleMaximize"],
    ["toggleMaximize"],
    ["toggleMaximize"],
    ["minimize"],
    ["close"],
  ]);

  await signIn(page, "boris@velmora.test", "velmora-demo");
  await page.getByRole("link", { name: "Серверы" }).click();
  await expect(page.locator(bar)).toHaveText("Серверы");
  await page.goto("/guilds/1");
  // The name is read from the service's own rows, so the test doesn't depend on what the demo data
  // calls the guild.
  const { name } = guilds(service.service.world).get(1)!;
  await expect(page.locator(bar)).toContainText(name);
  // Earlier pages have set titles of their own, so only the last one counts.
  expect((await shell.calls("setWindowTitle")).at(-1)).toEqual(["setWindowTitle", name]);
});

test("who signs in and what he plays goes between the shell and the service", async ({
  page,
  context,
  service,
}) => {
  const shell = await inDesktopShell(page);
  const staff = await service.person("Ада", { staff: true });
  const boris = await service.person("Борис");
  await boris.post(`/dm/dialog/${staff.id}`);
  // Boris listens before Ada's page loads, so that her coming online can't pass him by.
  const borisHears = await boris.connect();
  await handSession(context, staff, service.origin);
  await page.goto("/homepage");

  await expect.poll(() => shell.calls("setAdminAccess")).toEqual([["setAdminAccess", true]]);
  const games = () => shell.calls("setGameActivityConfig");
  // The settings go out twice: at first without recognized games, then again with the list filled
  // in. Waiting for both keeps the comparison below from running too early.
  await expect.poll(games).toHaveLength(2);
  const config = {
    enabled: true,
    allowlist: "",
    auto: true,
    blocklist:
      "chrome.exe\nmsedge.exe\nbrave.exe\nopera.exe\nyandex.exe\ndiscord.exe\ndiscordcanary.exe\ntelegram.exe",
    recognized: "",
    recognizedOnly: true,
  };
  expect(await games()).toEqual([
    ["setGameActivityConfig", config],
    ["setGameActivityConfig", { ...config, recognized: expect.stringMatching(/^\S+\.exe\|\S/) }],
  ]);

  const activity = { name: "Шахматы", application: "chess.exe", details: "", startedAt: "2026" };
  // Reports start only once the service has announced Ada, so her client's connection is up.
  await borisHears.next("user.online", ({ userId }: { userId: number }) => userId === staff.id);
  // Three reports must make two events: the repeated one is not passed on, and the empty one
  // arrives as null, meaning that she has stopped playing.
  for (const report of [{ activity }, { activity }, {}]) await shell.tell("onGameActivity", report);
  expect(await borisHears.next("user.activity")).toEqual({ userId: staff.id, activity });
  expect(await borisHears.next("user.activity")).toEqual({ userId: staff.id, activity: null });

  await page.getByTitle("Выйти").click();
  await page.waitForURL("**/login");
  // Signing out ends the page's subscription to updates, once, and takes staff access back from
  // the shell.
  expect(await shell.calls("onUpdateStatus ended")).toHaveLength(1);
  expect((await shell.calls("setAdminAccess")).at(-1)).toEqual(["setAdminAccess", false]);
});

test("news is told by the shell, and a press on it opens its place", async ({
  page,
  context,
  service,
}) => {
  const [anna, boris] = await service.people("Анна", "Борис");
  const dialog = await boris.post<Dialog>(`/dm/dialog/${anna.id}`);
  const gateway = await boris.connect();
  const write = (content: string) =>
    gateway.emit("dm.send", { dialogId: dialog.id, content, attachmentIds: [] });
  await handSession(context, anna, service.origin);
  const shell = await inDesktopShell(page);
  await page.goto("/homepage");
  // Drops the name of each call and keeps the notice.
  const shown = async () => (await shell.calls("showNotification")).map(([, notice]) => notice);

  const notice = {
    title: "Сообщение от Борис",
    body: "Привет",
    icon: expect.stringMatching(/^data:image\/png/),
    tag: `dm:${dialog.id}`,
    sound: true,
    clickPath: `/dm/${dialog.id}`,
  };
  // A message written before Anna's client listens would bring no notification, and the wait below
  // would fail.
  await borisIsHeard();
  write("Привет");
  await expect.poll(shown).toEqual([notice]);
  write("Ау");
  await expect
    .poll(shown, "the same dialog sounds once in a while")
    .toEqual([notice, { ...notice, body: "Ау", sound: false }]);
  // The shell has told the news, so the page must not show it a second time.
  await expect(page.locator(".toast-item")).toHaveCount(0);

  // The mark lives on the window and would vanish with a full load, so finding it afterwards
  // proves that the press moved within the running page.
  await page.evaluate(() => Object.assign(window, { isSamePage: true }));
  await shell.tell("onNotificationClick", { clickPath: `/dm/${dialog.id}` });
  await page.waitForURL(`**/dm/${dialog.id}`);
  expect(await page.evaluate(() => "isSamePage" in window)).toBe(true);

  /** The client hears news as soon as its gateway is up. */
  async function borisIsHeard(): Promise<void> {
    // Function declarations are hoisted, so the test can call this from above. Both the drawn
    // taskbar and the announcement on the gateway are awaited.
    await expect.poll(() => page.locator(".taskbar").count()).toBe(1);
    await gateway.next("user.online", ({ userId }: { userId: number }) => userId === anna.id);
  }
});

test("an update is looked for at the start, and installed when the user says so", async ({
  page,
}) => {
  // No update is known at first, and the answer to installUpdate is a refusal, after which the
  // button must still be there for another try.
  const shell = await inDesktopShell(page, { getUpdateStatus: null, installUpdate: "refuse" });
  await signIn(page, "boris@velmora.test", "velmora-demo");
  const updates = () =>
    shell.calls("onUpdateStatus", "getUpdateStatus", "checkForUpdates", "installUpdate");
  const start = [["onUpdateStatus"], ["getUpdateStatus"], ["checkForUpdates"]];
  await expect.poll(updates).toEqual(start);

  // An error offers a retry, and pressing it adds the second checkForUpdates in the final list.
  await shell.tell("onUpdateStatus", { status: "error" });
  await page.getByRole("button", { name: "Повторить" }).click();
  await shell.tell("onUpdateStatus", { status: "ready", info: { version: "2.2.0" } });
  await expect(page.getByText("v2.2.0")).toBeVisible();
  await page.getByRole("button", { name: "Перезапустить" }).click();
  await expect(page.getByRole("button", { name: "Перезапустить" })).toBeVisible();
  // The full list also shows that nothing was installed before the press, and that one press asks
  // once.
  expect(await updates()).toEqual([...start, ["checkForUpdates"], ["installUpdate"]]);
});
