/*
 * Looks at a call through the pages of the people in it: ringing, answering, the stage with its
 * pictures, full screen and a third person joining. `openBoth` brings Анна and Борис into place
 * through `openPage`, and `button`, `face` and `stage` find the parts of the call view. What one
 * person does is mostly checked on another's page, so those pages must be connected to the gateway
 * before a call starts. The last but two of the tests measures the picture itself, with a camera
 * whose shape is controlled.
 */
import type { Browser, BrowserContextOptions, Locator, Page } from "@playwright/test";
import type { Client, TestService } from "../service/aService.testing";
import type { Dialog } from "../src/core/records";
import { press } from "./hand";
import { befriend, expect, handSession, test } from "./service";
import { sees } from "./voice/guildPage";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

async function openPage(
  browser: Browser,
  { origin, service }: TestService,
  person: Client,
  path: string,
  more = {},
): Promise<Page> {
  // `more` is spread last, so a test can add a phone's viewport or replace the defaults.
  const context = await browser.newContext({ baseURL: origin, locale: "ru-RU", ...more });
  await handSession(context, person, origin);
  const page = await context.newPage();
  // It takes the beeps of the made-up microphones for noise.
  await page.addInitScript(() => localStorage.setItem("voiceNoiseSuppressionMode", "off"));
  await page.goto(path);
  // A loaded page may not yet be connected. Without this wait a call could be started before the
  // other person can be rung.
  await expect.poll(() => service.gateway.connectedUserIds().has(person.id)).toBe(true);
  return page;
}

/** Анна in her dialog with Борис, and Борис there too unless he is said to be elsewhere. */
async function openBoth(
  browser: Browser,
  service: TestService,
  { path = "", ...more }: BrowserContextOptions & { path?: string } = {},
): Promise<[Page, Page]> {
  const [anna, boris] = await service.people("Анна", "Борис");
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  // The pages open one after the other. The further options go to Борис alone, so with `PHONE` he
  // holds the phone while Анна stays at a computer.
  return [
    await openPage(browser, service, anna, `/dm/${id}`),
    await openPage(browser, service, boris, path || `/dm/${id}`, more),
  ];
}

/**
 * Limited to the call view and the ringing window, as the taskbar has buttons for the call too.
 * The exact name keeps "Экран" apart from "На весь экран".
 */
const button = (page: Page, name: string): Locator =>
  page.locator(".dm-call-inline, .ringing-window").getByRole("button", { name, exact: true });
const face = (page: Page, name: string): Locator =>
  page.locator(".dm-call-inline-card").filter({ hasText: name });
const stage = (page: Page): Locator => page.locator(".dm-call-inline-stage");

test("a call rings on another page, is answered on the way, and ends from the taskbar", async ({
  browser,
  service,
}) => {
  const [caller, called] = await openBoth(browser, service, { path: "/homepage" });

  await caller.getByTitle("Голосовой звонок").press("Enter");
  await expect(face(caller, "Борис")).toHaveClass(/is-ringing/);
  // After a start by keyboard the focus must land on the buttons of the call and not be lost.
  await expect(caller.locator(".dm-call-inline-actions")).toBeFocused();
  const question = called.getByRole("dialog", { name: "Входящий вызов" });
  await expect(question).toContainText("Анна");
  // Escape must not turn the call down: the same dialog is answered in the next step.
  await called.keyboard.press("Escape");
  await question.getByRole("button", { name: "Принять" }).click();
  await expect(question).toBeHidden();
  await expect(face(caller, "Борис")).not.toHaveClass(/is-ringing/);

  // He answered on the home page, so he has to go over to the call before the faces can be seen
  // there.
  await press(called, called.getByText("Голосовая связь подключена"));
  await expect(face(called, "Анна")).toHaveClass(/is-speaking/);
  await button(caller, "Микрофон").click();
  await expect(face(called, "Анна").getByTitle("Микрофон выключен")).toBeVisible();

  await called.getByRole("button", { name: "Отключиться" }).click();
  for (const page of [caller, called]) {
    await expect(page.locator(".dm-call-inline")).toHaveCount(0);
    await expect(page.getByTitle("Голосовой звонок")).toBeVisible();
  }
});

test("a phone answers in the open dialog, and nothing lies over its buttons or the message field", async ({
  browser,
  service,
}) => {
  const [caller, phone] = await openBoth(browser, service, PHONE);

  await caller.getByTitle("Видеозвонок").click();
  await expect(
    caller.getByTitle("Борис"),
    "who is called is seen beside one's own picture",
  ).toHaveClass(/is-ringing/);
  await expect(face(phone, "Анна")).toContainText("Видеозвонок");
  // Before he has answered, his own face must not be marked as muted.
  await expect(face(phone, "Вы").getByTitle("Микрофон выключен")).toHaveCount(0);
  await expect(phone.getByRole("dialog")).toHaveCount(0);
  // The second press falls on the buttons of the running call.
  await button(phone, "Принять").dblclick();
  await expect(stage(phone)).toBeVisible();
  await expect(phone.getByRole("dialog")).toHaveCount(0);
  await expect(stage(phone)).toContainText("Анна");
  await sees(stage(phone).locator("video"));
  await sees(stage(caller).locator("video"));
  await expect(stage(caller), "not the caller's own picture").toContainText("Борис");

  // Where something else lay over them, the taps would not arrive.
  const onPicture = ["Скрыть чат", "Громкость голоса участника", "На весь экран"];
  await expect(phone.locator(".dm-call-inline-strip")).toBeVisible();
  // The field is tapped at a height of 640 px, and then the window shrinks to 340 px, much as when
  // a keyboard rises on the screen. The buttons on the picture must still be within reach.
  await phone.setViewportSize({ width: 360, height: 640 });
  await phone.locator(".composer textarea").tap();
  await phone.setViewportSize({ width: 360, height: 340 });
  // A trial tap checks that the button is visible, still and not covered, without pressing it.
  // Real taps would hide the chat or fill the screen.
  for (const name of onPicture) await button(phone, name).tap({ trial: true });
  await phone.setViewportSize(PHONE.viewport);
  for (const name of ["Микрофон", "Выключить звук", "Камера"]) await button(phone, name).tap();
  await phone.locator(".composer textarea").tap();
  await expect(phone.locator(".composer textarea")).toBeFocused();
  // The field has the focus when both boxes are measured. The button that ends the call must begin
  // below the lower edge of the field and be at least 44 px along its shorter side.
  const field = (await phone.locator(".composer").boundingBox())!;
  const end = (await button(phone, "Завершить").boundingBox())!;
  expect(end.y, "within reach of the thumb").toBeGreaterThanOrEqual(field.y + field.height);
  expect(Math.min(end.width, end.height)).toBeGreaterThanOrEqual(44);

  await button(caller, "Экран").click();
  await caller.getByRole("button", { name: "Начать" }).click();
  await expect(stage(phone)).toContainText("В ЭФИРЕ");
  // Two sizes of a phone lying on its side, where height is scarce. The button for ending is tried
  // along with those on the picture.
  for (const [width, height] of [
    [640, 360],
    [844, 390],
  ] as const) {
    await phone.setViewportSize({ width, height });
    for (const name of [...onPicture, "Завершить"]) await button(phone, name).tap({ trial: true });
  }
  await button(phone, "Завершить").tap();
  await expect(caller.locator(".dm-call-inline")).toHaveCount(0);
});

test("a shared screen takes the stage, fills the window and gives it back", async ({
  browser,
  service,
}) => {
  const [caller, called] = await openBoth(browser, service);
  // Replaces the capture in the loaded page, so the caller has neither microphone nor camera. The
  // call must still come about and the screen be shared, which does not go through `getUserMedia`.
  await caller.evaluate(() => {
    const refusal = new DOMException("refused", "NotAllowedError");
    navigator.mediaDevices.getUserMedia = () => Promise.reject(refusal);
  });
  await caller.getByTitle("Голосовой звонок").click();
  await button(called, "Принять").click();
  await expect(button(caller, "Экран")).toBeEnabled();

  await button(caller, "Экран").click();
  await caller.getByRole("button", { name: "Начать" }).click();
  await expect(stage(called)).toContainText("В ЭФИРЕ");
  await sees(stage(called).locator("video.is-screen"));
  // The pointer rests on the stage before the button over it is tried. The trial click leaves the
  // shared screen as it is.
  await stage(caller).hover();
  await button(caller, "Повторить").click({ trial: true });

  await stage(called).hover();
  await button(called, "Скрыть чат").click();
  await expect(called.locator(".composer")).toHaveCount(0);
  await button(called, "На весь экран").click();
  await expect(called.locator(".dm-call-inline")).toHaveClass(/is-expanded/);
  await button(called, "Громкость голоса участника").click();
  await called.getByRole("button", { name: "Звук участника: меньше" }).click();
  await expect(called.getByRole("menu")).toContainText("90%");
  await called.keyboard.press("Escape");
  await button(called, "Свернуть").click();
  await expect(called.locator(".dm-call-inline")).not.toHaveClass(/is-expanded/);

  await button(caller, "Экран").click();
  // Without a picture there is no stage. The chat was hidden for its sake and has to return by
  // itself.
  await expect(stage(called)).toHaveCount(0);
  await expect(called.locator(".composer"), "the messages come back").toBeVisible();
});

/** A camera that is held upright until the page's `turnCamera` is called. */
function holdCameraUpright(): void {
  const { mediaDevices } = navigator;
  const capture = mediaDevices.getUserMedia.bind(mediaDevices);
  mediaDevices.getUserMedia = async (wanted) => {
    const stream = await capture(wanted);
    for (const camera of stream.getVideoTracks()) {
      // Keeps the true method before it is replaced. From then on the page's own constraints have
      // no effect, and the shape changes through `hold` alone.
      const hold = camera.applyConstraints.bind(camera);
      camera.applyConstraints = () => Promise.resolve();
      Object.assign(window, { turnCamera: () => hold({ width: 640, height: 360 }) });
      // Awaited before the stream is handed over, so that the page gets a camera that is already
      // upright.
      await hold({ width: 360, height: 640 });
    }
    return stream;
  };
}

/** How the picture on the stage is shaped, and what part of it is seen. */
function pictureOnStage(page: Page) {
  return stage(page)
    .locator("video")
    .evaluate((video: HTMLVideoElement) => {
      const { videoWidth, videoHeight, clientWidth, clientHeight } = video;
      // For a video of 640 by 360 in a box of 900 by 900 the scales are about 1.41 and 2.5. With
      // "cover" the larger one counts, and 1.41 / 2.5 leaves about 0.56 of the picture in sight.
      // Otherwise the smaller one counts, both shares are capped at 1, and the whole picture is
      // seen.
      const scales = [clientWidth / videoWidth, clientHeight / videoHeight];
      const isFilled = getComputedStyle(video).objectFit === "cover";
      const scale = isFilled ? Math.max(...scales) : Math.min(...scales);
      const seen = scales.map((one) => Math.min(1, one / scale));
      return { isUpright: videoHeight > videoWidth, seen: seen[0]! * seen[1]! };
    });
}

test("a phone and a computer see each other whole in every view, however the phone is held", async ({
  browser,
  service,
}) => {
  const [caller, phone] = await openBoth(browser, service, PHONE);
  // The wrapper has to be in place before he answers, since it acts on captures made after it. It
  // lasts because the page is not loaded anew.
  await phone.evaluate(holdCameraUpright);
  await caller.getByTitle("Видеозвонок").click();
  await button(phone, "Принять").click();
  await expect(stage(caller)).toContainText("Борис");

  async function seesWhole(page: Page, sizes: [number, number][], isUpright: boolean) {
    // A turned camera takes a moment to arrive at the other end, so the shape is awaited before
    // anything is measured.
    await expect.poll(async () => (await pictureOnStage(page)).isUpright).toBe(isUpright);
    for (const [width, height] of sizes) {
      await page.setViewportSize({ width, height });
      // The views build on one another: first as it is, then without the chat, then also in full
      // screen. Both steps are undone below, so the next size starts from the same state.
      for (const press of ["", "Скрыть чат", "На весь экран"]) {
        if (press) await button(page, press).click();
        const view = `${width} px, ${press}`;
        await expect(stage(page).locator("video"), view).toBeInViewport({ ratio: 0.99 });
        // The tolerance of 3 % leaves room for rounding to whole pixels.
        expect((await pictureOnStage(page)).seen, view).toBeGreaterThan(0.97);
      }
      await button(page, "Свернуть").click();
      await button(page, "Показать чат").click();
    }
  }
  const desks: [number, number][] = [
    [1440, 900],
    [1000, 700],
  ];
  await seesWhole(caller, desks, true);
  await phone.evaluate(() => (window as unknown as { turnCamera(): unknown }).turnCamera());
  await seesWhole(caller, desks, false);
  // The phone shows the caller's camera, which was not wrapped and is wide. Here the phone's
  // window turns and not the picture.
  await seesWhole(
    phone,
    [
      [390, 844],
      [844, 390],
    ],
    false,
  );
});

test("whoever leaves a call in full screen by the browser's way back finds all its buttons again", async ({
  browser,
  service,
}) => {
  const [anna, boris] = await service.people("Анна", "Борис");
  const { id } = await anna.post<Dialog>(`/dm/dialog/${boris.id}`);
  const page = await openPage(browser, service, anna, `/dm/${id}`);
  await page.getByTitle("Видеозвонок").click();
  // Going to the home page and back to the call gives the history an entry to return to. Going
  // back later then leaves the call view while it fills the screen.
  await page.getByRole("link", { name: "Главная" }).click();
  await page.getByTitle("Вернуться к звонку").click();
  const isFilled = () => page.evaluate(() => document.fullscreenElement !== null);

  await button(page, "На весь экран").click();
  await expect.poll(isFilled).toBe(true);
  await page.goBack();
  await expect.poll(isFilled).toBe(false);
  await page.goForward();
  // Both buttons must carry their first names again. Had the view kept its old state, they would
  // read "Показать чат" and "Свернуть".
  await button(page, "Скрыть чат").click();
  await button(page, "На весь экран").click();
  await expect.poll(isFilled).toBe(true);
});

test("a third person joins a call of two, and they talk on when she has gone", async ({
  browser,
  service,
}) => {
  const [anna, boris, vera] = await service.people("Анна", "Борис", "Вера");
  await befriend(anna!, vera!);
  const { id } = await anna!.post<Dialog>(`/dm/dialog/${boris!.id}`);
  const caller = await openPage(browser, service, anna!, `/dm/${id}`);
  const called = await openPage(browser, service, boris!, `/dm/${id}`);
  const third = await openPage(browser, service, vera!, "/homepage");
  await caller.getByTitle("Голосовой звонок").click();
  await button(called, "Принять").click();
  // Борис is heard before he mutes himself, so the sound is known to have worked and his later
  // silence comes from the mute.
  await expect(face(caller, "Борис")).toHaveClass(/is-speaking/);
  await button(called, "Микрофон").click();

  await button(caller, "Добавить участников").click();
  await caller.locator(".people-choice", { hasText: "Вера" }).click();
  await caller.getByRole("button", { name: "Создать групповой звонок" }).click();
  await button(third, "Принять").click();
  for (const page of [called, third]) await page.getByTitle("Вернуться к звонку").click();
  // Three people make six pairs of listener and speaker. The two in which Борис would speak are
  // left out, because he is muted, and four remain.
  const hears: [Page, string][] = [
    [caller, "Вера"],
    [called, "Анна"],
    [called, "Вера"],
    [third, "Анна"],
  ];
  for (const [page, name] of hears) {
    await expect(face(page, name)).toHaveClass(/is-speaking/);
  }
  // The mute was set in the call of two and must be known in the group call, also to Вера, who was
  // not there when he set it.
  for (const page of [caller, third]) {
    await expect(face(page, "Борис").getByTitle("Микрофон выключен")).toBeVisible();
  }

  await button(third, "Завершить").click();
  for (const page of [caller, called]) await expect(face(page, "Вера")).toHaveCount(0);
  // Unmuting after Вера has left shows that the sound between the two still flows, and that the
  // microphone came through the change of calls.
  await button(called, "Микрофон").click();
  await expect(face(caller, "Борис")).toHaveClass(/is-speaking/);
});
