/*
 * Tests of the sound processing for a microphone, run in a real browser because they need its
 * audio engine. The sound lab is bundled once into a script text, and each test starts on a
 * freshly loaded page with that script added, where it is reached as window.lab. Test code and
 * page code share no variables: wishes go in as arguments, and numbers, mode names or lists of
 * stages come back. Where the audio has to keep running between steps, the test holds a handle to
 * an object that stays in the page.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { findBrowser } from "../scripts/browser";
import { expect, test } from "./service";
import { pageScript } from "./voice/pageScript";
import type * as lab from "./voice/soundLab";

/**
 * Only the type of the lab is imported, so its code isn't loaded in the test process; the added
 * script provides the real object.
 */
declare global {
  interface Window {
    lab: typeof lab;
  }
}

// Without the flag, an audio context made with no user gesture starts suspended and would process
// nothing. If no browser is found, undefined leaves the choice to Playwright.
test.use({
  launchOptions: {
    executablePath: findBrowser() ?? undefined,
    args: ["--autoplay-policy=no-user-gesture-required"],
  },
});

let script: string;
test.beforeAll(async () => {
  script = await pageScript("e2e/voice/soundLab.ts", "lab");
});

test.beforeEach(async ({ page }) => {
  // Loading a page drops its scripts, so the lab is added after the navigation.
  await page.goto("/terms/");
  await page.addScriptTag({ content: script });
});

test("the denoiser takes away a fan and leaves the voice", async ({ page }) => {
  const taken = await page.evaluate(async () => ({
    fan: await window.lab.denoisedBy(window.lab.fan()),
    voice: await window.lab.denoisedBy(window.lab.voice()),
  }));
  // A larger number means that more was taken away: the fan must lose over 20, the voice under 3.
  expect(taken.fan).toBeGreaterThan(20);
  expect(taken.voice).toBeLessThan(3);
});

test("the echo canceller takes away what the loudspeakers play and leaves the speaker", async ({
  page,
}) => {
  const taken = await page.evaluate(async () => {
    const { cancelledBy, echoOf, fan, mixed, voice } = window.lab;
    // The first argument is what the microphone picks up, the second what the loudspeakers play.
    // First there is nothing but echo, which must go; then a voice lies over the echo of a fan,
    // and hardly anything may be lost.
    return {
      echo: await cancelledBy(echoOf(voice()), voice()),
      speaker: await cancelledBy(mixed(voice(), echoOf(fan())), fan()),
    };
  });
  expect(taken.echo).toBeGreaterThan(15);
  expect(taken.speaker).toBeLessThan(1);
});

test("the microphone goes through the stages that its treatment needs", async ({ page }) => {
  const stagesOf = (treatment: Parameters<typeof lab.stagesOf>[0]) =>
    page.evaluate((wanted) => window.lab.stagesOf(wanted), treatment);
  const filters = "BiquadFilter BiquadFilter BiquadFilter BiquadFilter";
  const voice = "BiquadFilter BiquadFilter Gain Gain DynamicsCompressor DynamicsCompressor";

  expect(await stagesOf({ micGain: 0.5 })).toEqual({ mode: "off", stages: "Gain" });
  // Asking for an attempt at the denoiser changes nothing while noise suppression itself is off:
  // the mode stays "off" and only the limiter is added.
  expect(await stagesOf({ micGain: 1.5, limitAudio: true, attemptRnnoise: true })).toEqual({
    mode: "off",
    stages: "Gain DynamicsCompressor",
  });
  const full = { enableNoiseSuppression: true, noiseSuppressionRequestedMode: "sonveil" };
  // The leading worklet and gain belong to the echo canceller. The denoiser's worklet comes after
  // the four filters, and the stages for the voice stand last.
  expect(await stagesOf({ ...full, enableAec: true })).toEqual({
    mode: "sonveil",
    stages: `AudioWorklet Gain ${filters} AudioWorklet ${voice}`,
  });
  // With the attempt forbidden, the filters and voice stages remain without the denoiser. The
  // first worklet is missing too, because echo cancelling isn't asked for here.
  expect(await stagesOf({ ...full, attemptRnnoise: false })).toEqual({
    mode: "basic",
    stages: `${filters} ${voice}`,
  });
});

test("what cannot be loaded is left out, until the next audio context", async ({ page }) => {
  const modeOf = () =>
    page.evaluate(async () => {
      const wanted = { enableNoiseSuppression: true, noiseSuppressionRequestedMode: "sonveil" };
      return (await window.lab.stagesOf(wanted)).mode;
    });
  await page.route("**/rnnoise.wasm", (route) => route.fulfill({ status: 503 }));
  expect(await modeOf()).toBe("basic");
  await page.unroute("**/rnnoise.wasm");
  // The file can be had again, but the failure is remembered for as long as the audio context
  // lives.
  expect(await modeOf()).toBe("basic");
  await page.evaluate(() => window.lab.closeContext());
  expect(await modeOf()).toBe("sonveil");
});

test("processors start from a host that doesn't call them scripts", async ({ page, service }) => {
  const host = createServer(async (request, response) => {
    const file = await fetch(`${service.origin}${request.url}`);
    // Only the bytes are passed on, without the content type. Browsers refuse to load a module
    // from a response that isn't marked as JavaScript, which is the case to be overcome here.
    response.end(new Uint8Array(await file.arrayBuffer()));
  });
  // Port 0 lets the system pick a free one. The loopback address counts as a secure context, which
  // audio worklets require.
  await new Promise<void>((resolve) => host.listen(0, "127.0.0.1", resolve));
  const { port } = host.address() as AddressInfo;
  await page.goto(`http://127.0.0.1:${port}/terms/`);
  // The navigation to the other host has dropped the script that was added before the test.
  await page.addScriptTag({ content: script });
  const { stages } = await page.evaluate(() => window.lab.stagesOf({ enableAec: true }));
  expect(stages).toBe("AudioWorklet Gain Gain");
  host.close();
});

test("the denoiser still starts after many changes of the settings", async ({ page }) => {
  const modes = await page.evaluate(async () => {
    const seen = new Set<string>();
    for (let change = 0; change < 150; change++) {
      const wanted = { enableNoiseSuppression: true, noiseSuppressionRequestedMode: "sonveil" };
      // The set keeps each different mode once, so a single failed start among the 150 would show
      // up as a second entry.
      seen.add((await window.lab.stagesOf(wanted)).mode);
    }
    return [...seen];
  });
  expect(modes).toEqual(["sonveil"]);
});

test("the microphone is heard without the sound that is known to be played", async ({ page }) => {
  const room = await page.evaluateHandle(() => window.lab.openEchoingRoom());
  const level = () => room.evaluate((open) => open.publishedLevel());
  // The bounds 0.6 and 0.4 leave a gap, so a level that merely wavers around one value can't pass
  // both the loud and the quiet checks.
  await expect.poll(level).toBeGreaterThan(0.6);
  await room.evaluate((open) => open.tellWhatIsPlayed(true));
  await expect.poll(level).toBeLessThan(0.4);
  await room.evaluate((open) => open.tellWhatIsPlayed(false));
  await expect.poll(level).toBeGreaterThan(0.6);
});

test("the speech gate turns down what is too quiet to be speech", async ({ page }) => {
  const gate = await page.evaluateHandle(() => window.lab.openGate(0.0035));
  const share = () => gate.evaluate((open) => open.share());
  // The two levels lie on either side of the gate's threshold: at 0.0035 about a twentieth gets
  // through, within 0.005, and at 0.0045 nearly everything, within 0.05.
  await expect.poll(share).toBeCloseTo(0.05, 2);
  await gate.evaluate((open) => open.setLevel(0.0045));
  await expect.poll(share).toBeCloseTo(1, 1);
});

test("a capture whose processing cannot be built is stopped", async ({ page }) => {
  expect(await page.evaluate(() => window.lab.refusesSilentCapture())).toBe(true);
});
