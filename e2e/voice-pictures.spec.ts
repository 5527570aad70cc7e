/*
 * Browser tests of the camera and screen pictures in a talk of two, where one page sends and the
 * other must show what arrives. The talk comes ready from aTalkOfTwo. Then a test replaces capture
 * functions inside the sending page, or a method of the server's own peer objects, which voiceOf
 * makes reachable from the test process. The replacement has to stand before the button is
 * pressed, because the press starts the capture or the publishing that it must catch.
 */
import { voiceOf } from "../service/voice/voice";
import { expect, test } from "./service";
import { aTalkOfTwo, control, sees, tile } from "./voice/guildPage";
import { voiceBrowser } from "./voice/roomPage";

test.use(voiceBrowser);

test("a shared screen goes before the camera, until the browser's own control ends it", async ({
  service,
  browser,
}) => {
  const { lev: page, maya: far } = await aTalkOfTwo(browser, service);
  // The user refuses once, and then takes what the browser offers.
  await page.evaluate(() => {
    const { mediaDevices } = navigator;
    // Browser methods check their receiver: without the bind, the later bare call would throw a
    // TypeError instead of capturing.
    const capture = mediaDevices.getDisplayMedia.bind(mediaDevices);
    mediaDevices.getDisplayMedia = async () => {
      // The first call puts the working version in its own place before it throws, so exactly one
      // request is refused and the next one reaches the real capture.
      mediaDevices.getDisplayMedia = async (wanted) => {
        const stream = await capture(wanted);
        // The track is left on window because a later evaluate shares no variables with this one,
        // only the page's globals.
        Object.assign(window, { screenTrack: stream.getVideoTracks()[0] });
        return stream;
      };
      // Browsers reject with this same error name when a user declines, so the page takes its
      // ordinary path for a refusal.
      throw new DOMException("refused", "NotAllowedError");
    };
  });

  await control(page, "Экран").click();
  const picker = page.getByRole("dialog", { name: "Демонстрация экрана" });
  await picker.getByTitle("Настройки демонстрации").click();
  // The count of two audio elements in the far page depends on this: the sound of the screen has
  // to be let through.
  await picker.getByLabel("Заглушить аудио стрима").uncheck();
  await page.keyboard.press("Escape");
  await expect(picker.getByText("Настройки стрима")).toBeHidden();
  await picker.getByRole("button", { name: "SD" }).click();
  await picker.getByRole("button", { name: "Начать" }).click();
  await expect(picker).toContainText("Доступ к демонстрации экрана отклонен.");
  // The picker has stayed open with its message, so the same button is enough for a second try.
  await picker.getByRole("button", { name: "Начать" }).click();
  await expect(picker).toBeHidden();

  const seen = tile(far, "Лев").or(far.locator(".voice-tile.is-screen"));
  await sees(seen.locator("video.is-screen"));
  await expect(far.locator("audio"), "his voice, and the sound of his screen").toHaveCount(2);
  await page.getByRole("button", { name: "Закрыть" }).click();
  await control(page, "Камера").click();
  await expect(control(page, "Камера")).toHaveAttribute("aria-pressed", "true");
  // The camera is on by now, and the screen must still be shown in both pages.
  await sees(page.locator("video.is-screen"));
  await sees(far.locator("video.is-screen"));

  await page.evaluate(() => {
    const { screenTrack } = window as unknown as { screenTrack: MediaStreamTrack };
    screenTrack.stop();
    // Stopping a track from code fires no "ended" event. The browser's own control does cause one,
    // so it is sent by hand after the stop.
    screenTrack.dispatchEvent(new Event("ended"));
  });
  for (const one of [page, far]) {
    // With the screen gone, a picture must stand in the main place again, and the camera is the
    // one still switched on.
    await sees(one.locator(".vl-stage-layout-main video"));
    await expect(one.locator("video.is-screen")).toHaveCount(0);
  }
  // Down from two to one: the sound of the screen leaves together with its picture, and the voice
  // stays.
  await expect(far.locator("audio")).toHaveCount(1);
});

test("a camera that the voice server refuses in one form is seen in another", async ({
  service,
  browser,
}) => {
  const { lev: page, maya: far } = await aTalkOfTwo(browser, service);
  const [room] = voiceOf(service.service).guildRooms.rooms.values();
  let refusals = 0;
  // The sessions share one counter, so a single refusal is made in the whole room, whichever peer
  // publishes a picture first.
  for (const { peer } of room!.sessions) {
    const produce = peer.produce.bind(peer);
    peer.produce = (transportId, kind, parameters) => {
      // Sound passes untouched. The first picture gets null, and from then on the original method
      // answers.
      if (kind === "audio" || refusals > 0) return produce(transportId, kind, parameters);
      refusals += 1;
      return null;
    };
  }
  await control(page, "Камера").click();
  await sees(far.locator(".vl-stage-layout-main video"));
  // Without this check the test would also pass if the replaced method had not been reached and
  // nothing had been refused.
  expect(refusals).toBe(1);
  await control(page, "Экран").click();
  await page.getByRole("button", { name: "Начать" }).click();
  await sees(far.locator("video.is-screen"));
});

test("the desktop shell's windows and screens are chosen in the picker", async ({
  service,
  browser,
}) => {
  const { lev: page, maya: far } = await aTalkOfTwo(browser, service);
  await page.evaluate(() => {
    const sources = [
      { id: "w1", type: "window", name: "Редактор", width: 1600, height: 900 },
      { id: "s1", type: "screen", name: "Экран 1", width: 1920, height: 1080 },
      { id: "s2", type: "screen", name: "Экран 2", width: 3440, height: 1440 },
    ];
    Object.assign(window, {
      velmoraDesktop: {
        getDisplaySources: async () => sources,
        // The first argument is ignored, and an unknown id resolves to undefined.
        getDisplaySource: async (_: string, id: string) => sources.find((one) => one.id === id),
      },
    });
    const { mediaDevices } = navigator;
    // This way is closed on purpose: the picture that arrives in the far page can then come only
    // through getUserMedia.
    mediaDevices.getDisplayMedia = () =>
      Promise.reject(new DOMException("not prepared", "NotAllowedError"));
    // The shell's engine takes a source by its id; here a drawing stands for the second screen.
    mediaDevices.getUserMedia = async ({ video }: { video: object }) => {
      // The id is searched for in the serialized constraints, quotes included, so its place in
      // them doesn't matter. A request for another source fails, which proves that the chosen card
      // decides what is captured.
      if (!JSON.stringify(video).includes('"s2"')) throw new DOMException("", "NotFoundError");
      const canvas = Object.assign(document.createElement("canvas"), { width: 344, height: 144 });
      const drawing = canvas.getContext("2d")!;
      // A canvas stream gives new frames only when the canvas is painted, so it is repainted every
      // 50 ms. The hue moves by 5 degrees each time, a full circle in 3.6 seconds.
      setInterval(() => {
        drawing.fillStyle = `hsl(${performance.now() / 10} 50% 50%)`;
        drawing.fillRect(0, 0, 344, 144);
      }, 50);
      return canvas.captureStream();
    };
  });

  await control(page, "Экран").click();
  const picker = page.getByRole("dialog", { name: "Демонстрация экрана" });
  // Two of the three sources are screens; the window is behind the other tab.
  await expect(picker.locator(".screen-share-source-card")).toHaveCount(2);
  await picker.getByRole("tab", { name: "Приложения" }).click();
  await expect(picker.getByRole("button", { name: "Редактор" })).toHaveClass(/is-active/);
  await picker.getByRole("tab", { name: "Весь экран" }).click();
  await picker.getByRole("button", { name: "Экран 2" }).click();
  await picker.getByRole("button", { name: "Начать" }).click();
  await expect(picker).toBeHidden();
  await sees(far.locator("video.is-screen"));
  await far.locator(".voice-tile.is-screen").getByTitle("Открыть полноэкранно").click();
  // The label fits the 3440 by 1440 of the listed source, although the drawing behind it measures
  // 344 by 144.
  await expect(far.getByRole("dialog", { name: "Лев" })).toContainText("UWQHD 24 FPS");
});
