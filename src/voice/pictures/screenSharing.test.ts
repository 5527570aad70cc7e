/*
 * Checks a screen share from its encoding settings and picker texts through to capture and
 * publishing. The first tests call functions that need no platform, mostly over tables of input
 * and expected result. The "a share" group puts a fake in place of `navigator.mediaDevices`: it
 * writes each request to `asked` and each stopped track to `stopped`, and turns a request down
 * when `refused` says so. These are reset before each test, so a test sets its own refusals first
 * and captures afterwards.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { DesktopShell } from "../../core/desktopShell";
import { describeMediaError } from "../session/sending/mediaErrorMessage";
import { normalizeScreenProducerMeta } from "../session/sending/producerAppData";
import { formatScreenBadge } from "./screenBadge";
import { getScreenProducerCompatibilityConfig, getScreenProducerConfig } from "./screenProducer";
import { captureScreen, type ScreenShareRequest } from "./screenShareCapture";
import { publishScreenPicture, publishScreenSound } from "./screenSharePublishing";
import { getScreenShareDialogStatus, isSameScreenSourceList } from "./screenSources";

// Each row holds quality, requested rate, expected bits a second, expected frame rate, and the
// start, minimum and maximum bitrate in kilobits. The last one is the bit limit over again:
// 4_000_000 bits are 4000 kilobits. The start is 30% of it (1200 of 4000), but 500 in the 720p row
// at 60, where 30% would give 300. The minimum is 12% (480 of 4000), but 250 in both 720p rows,
// where 12% would give 240 and 120.
test.each([
  ["720p", 30, 2_000_000, 30, [600, 250, 2000]],
  ["720p", 60, 1_000_000, 30, [500, 250, 1000]],
  ["1080p", 24, 4_000_000, 24, [1200, 480, 4000]],
  ["1440p", 60, 3_200_000, 30, [960, 384, 3200]],
  ["uwqhd", 30, 6_400_000, 24, [1920, 768, 6400]],
])("%s at %s is sent with %s bits a second", (quality, fps, maxBitrate, maxFramerate, codec) => {
  const { encodings, codecOptions } = getScreenProducerCompatibilityConfig(quality, fps);
  expect(encodings).toEqual([{ scaleResolutionDownBy: 1, maxBitrate, maxFramerate }]);
  // The values are compared by position, so the config has to list its codec options in the order
  // start, minimum, maximum.
  expect(Object.values(codecOptions)).toEqual(codec);
});

test("a smaller picture has fewer sizes", () => {
  // Joins each encoding to a short text: "q/4" is the size named q with width and height divided
  // by 4, so 1920x1080 becomes 480x270. The order counts too, smallest size first.
  const sizes = (quality: string) =>
    getScreenProducerConfig(quality, 30).encodings.map(
      ({ rid, scaleResolutionDownBy }) => `${rid}/${scaleResolutionDownBy}`,
    );
  expect([sizes("720p"), sizes("1080p")]).toEqual([
    ["q/2", "h/1"],
    ["q/4", "h/2", "f/1"],
  ]);
});

// A missing quality, or a text that is no known one, becomes 1080p, and a missing rate becomes 24.
// A quality that is not text, or no data at all, leaves just the plain word for a screen.
test.each([
  [{ quality: "uwqhd", fps: 30 }, "UWQHD 30 FPS"],
  [{ fps: 30 }, "1080p 30 FPS"],
  [{ quality: "x" }, "1080p 24 FPS"],
  [{ quality: 5 }, "Экран"],
  [null, "Экран"],
])("a share that says %o is marked %s", (appData, badge) => {
  expect(formatScreenBadge(normalizeScreenProducerMeta(appData))).toBe(badge);
});

test("a list of sources changes with its order, not with a thumbnail", () => {
  const a = { id: "a", type: "window", name: "A", width: 10 } as const;
  const b = { id: "b" };
  // The copy has a null height where the first has none; both count as 0, so the lists are still
  // the same.
  expect(isSameScreenSourceList([a, b], [{ ...a, thumbnail: "new", height: null }, b])).toBe(true);
  expect(isSameScreenSourceList([a, b], [b, a])).toBe(false);
  // A list that was not loaded yet differs from an empty one, so a first empty answer counts as a
  // change.
  expect(isSameScreenSourceList(null, [])).toBe(false);
});

// The first two rows give two facts at once to pin down which wins: starting goes before a start
// error, and a start error before the state of the list.
test.each([
  [{ isStarting: true, startError: "Нет" }, "info", /^Запускаем/],
  [{ startError: "Нет", loadState: "loading" }, "error", /^Нет$/],
  [{ loadState: "error" }, "error", /^Не удалось получить список/],
  [{ loadState: "ready", hasSources: true }, "ok", /^Выберите/],
  [{}, "info", /^Подготовьте/],
] as const)("the picker with %o says %s", (facts, tone, text) => {
  const status = getScreenShareDialogStatus(facts);
  expect([status.tone, text.test(status.text)]).toEqual([tone, true]);
});

// "keyboard" is no known kind of device and gets the text for the microphone. An error without a
// name gets the caller's own text.
test.each([
  ["SecurityError", "screen", "Доступ к демонстрации экрана отклонен."],
  ["NotFoundError", "keyboard", "Микрофон не найден."],
  ["OverconstrainedError", "camera", "Выбранное устройство недоступно."],
  ["", "camera", "Не вышло"],
])("%s of a %s reads %s", (name, kind, message) => {
  expect(describeMediaError({ name }, "Не вышло", kind as "mic")).toBe(message);
  // A thrown value that is no error object has no name to go by, so the caller's text is used
  // whatever the kind.
  expect(describeMediaError("text", "Не вышло", kind as "mic")).toBe("Не вышло");
});

describe("a share", () => {
  /** What the platform was asked for, in order. */
  let asked: string[];
  // Is given the request as it was just recorded, with " with sound" at its end if sound was asked
  // for, so a test can turn down the sound alone.
  let refused: (request: string) => boolean;
  // The name of the error that a refused request fails with; capturing reacts to it, as the counts
  // of requests below show.
  let refusal: string;
  const stopped: string[] = [];
  const request: ScreenShareRequest = {
    surface: "screen",
    sourceId: "s",
    sourceName: "Экран 1",
    profile: { quality: "1080p", fps: 30 },
    withAudio: false,
  };

  beforeEach(() => {
    asked = [];
    stopped.length = 0;
    refused = () => false;
    refusal = "NotReadableError";
    const answer = async (name: string, hasAudio: boolean): Promise<MediaStream> => {
      asked.push(hasAudio ? `${name} with sound` : name);
      // The request is recorded before it is refused, so `asked` counts failed attempts too.
      if (refused(asked.at(-1)!)) {
        throw new DOMException("refused", refusal);
      }
      // Without `getCapabilities` the colour step of publishing does nothing, and without a
      // `readyState` the track does not pass for an ended one.
      const track = { stop: () => stopped.push(name), applyConstraints: async () => {} };
      // One object stands for both picture and sound, so stopping all tracks of a capture with
      // sound records its name twice.
      const audioTracks = hasAudio ? [track] : [];
      return {
        name,
        getTracks: () => [track, ...audioTracks],
        getVideoTracks: () => [track],
        getAudioTracks: () => audioTracks,
      } as unknown as MediaStream;
    };
    // Has to be configurable, since this runs before each test and defining a fixed property again
    // would throw.
    Object.defineProperty(navigator, "mediaDevices", {
      configurable: true,
      value: {
        getSupportedConstraints: () => ({}),
        getDisplayMedia: ({ audio }: { audio: boolean }) => answer("display", audio),
        // The request is named after the second optional video constraint, which holds the width
        // limit, as in `source {"maxWidth":3440}`. The tests below match on that text, so they
        // depend on the order of those constraints.
        getUserMedia: ({ audio, video }: { audio: unknown; video: { optional: object[] } }) =>
          answer(`source ${JSON.stringify(video.optional[1])}`, Boolean(audio)),
      },
    });
  });

  function inShell(shell: Partial<DesktopShell>): void {
    vi.stubGlobal("velmoraDesktop", shell);
  }

  test("in a browser comes from its chooser, with the sound that is wanted", async () => {
    const capture = await captureScreen({ ...request, withAudio: true });
    expect([asked, capture.isAudioWanted]).toEqual([["display with sound"], true]);
  });

  test.each([
    { known: [], echoCancellation: true },
    { known: ["restrictOwnAudio"], echoCancellation: false },
  ])("sounds as it is, with its echo cancelled where the browser knows $known", async (given) => {
    const { mediaDevices } = navigator;
    // Replaces the empty answer for this test alone; the next one gets a new `mediaDevices`.
    mediaDevices.getSupportedConstraints = () =>
      Object.fromEntries(given.known.map((name) => [name, true]));
    // The spy still calls the fake behind it, so the capture succeeds and its arguments can be
    // read afterwards.
    const capture = vi.spyOn(mediaDevices, "getDisplayMedia");
    await captureScreen({ ...request, withAudio: true });
    const asked = { noiseSuppression: false, echoCancellation: given.echoCancellation };
    expect(capture.mock.calls[0]![0]!.audio).toMatchObject(asked);
  });

  // The user's own refusal is final after one request. Other failures lead to further attempts:
  // three without sound, and five when sound is wanted.
  test.each([
    { what: "refused by the user", name: "NotAllowedError", withAudio: true, requests: 1 },
    { what: "that fails", name: "NotReadableError", withAudio: false, requests: 3 },
    { what: "that fails with sound", name: "NotReadableError", withAudio: true, requests: 5 },
  ])("$what in a browser is asked for $requests times", async ({ name, withAudio, requests }) => {
    refused = () => true;
    refusal = name;
    await expect(captureScreen({ ...request, withAudio })).rejects.toThrow("refused");
    expect(asked).toHaveLength(requests);
  });

  test("of a wide source in the shell is captured wide, in place of the first capture", async () => {
    inShell({ getDisplaySource: async () => ({ id: "s", width: 3440, height: 1440 }) });
    const capture = await captureScreen(request);
    expect(asked).toEqual(["display", 'source {"maxWidth":3440}']);
    // The display capture is stopped once its replacement is there. Its name stands here once
    // because this request has no sound, and so a single track.
    expect(stopped).toEqual(["display"]);
    expect(capture).toMatchObject({
      appliedProfile: { quality: "uwqhd", fps: 30 },
      isUltrawide: true,
    });
  });

  test("with sound takes the best profile that works, and says so", async () => {
    inShell({ getDisplaySource: async () => ({ id: "s", width: 2560, height: 1440 }) });
    // In a browser this error ends the attempts at once; in the shell the search goes on.
    refusal = "NotAllowedError";
    // Turns down the display capture and whatever asks for a width of 1920, so 1080p fails and
    // 1440p is the profile that is left to work.
    refused = (name) => name.startsWith("display") || name.includes("1920");
    const capture = await captureScreen({ ...request, withAudio: true });
    expect([capture.isAudioWanted, capture.appliedProfile.quality]).toEqual([true, "1440p"]);
    expect(capture.notice).toBe(
      "Профиль 1080p (Full HD) 30 FPS недоступен. Используем 1440p (QHD) 30 FPS.",
    );
  });

  test("goes on without the sound that nobody gives", async () => {
    inShell({ getDisplaySource: async () => ({ id: "s" }) });
    // Just a request to the source without sound gets through, so the share has its picture and a
    // notice in place of the sound.
    refused = (name) => name.startsWith("display") || name.includes("sound");
    const capture = await captureScreen({ ...request, withAudio: true });
    expect([capture.isAudioWanted, capture.notice]).toEqual([
      false,
      "Не удалось передать звук демонстрации экрана.",
    ]);
  });

  test("refused with its encoding is published without one", async () => {
    const produce = vi
      .fn<(options: object) => Promise<string>>()
      .mockRejectedValueOnce(new Error("encodings"))
      .mockResolvedValue("producer");
    const capture = await captureScreen(request);
    const picture = await publishScreenPicture(capture, produce);
    expect(picture).toMatchObject({ producer: "producer", refusals: [new Error("encodings")] });
    // The second call is the bare one because a single configuration is tried before it. With
    // simulcast enabled there would be two, and this call would still carry encodings.
    // `stopTracks: false` keeps the refused track alive for the next attempt.
    expect(produce.mock.calls[1]![0]).toEqual({
      track: picture!.track,
      appData: { mediaTag: "screen", quality: "1080p", fps: 30 },
      stopTracks: false,
    });
    // No sound was wanted, so its absence is no loss and brings no notice.
    expect(await publishScreenSound(capture, produce)).toEqual({ producer: null, notice: null });
  });
});
