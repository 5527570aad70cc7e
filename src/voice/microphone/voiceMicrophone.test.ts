/*
 * Runs createVoiceMicrophone against a hand-made session, with the browser's capture and the sound
 * graph replaced, and checks what is requested, published, swapped and stopped. The fakes read the
 * variables of the module when they are called, so a test sets them before the step they are meant
 * for, and beforeEach puts them back. The session writes its calls into one log, in which their
 * order counts. A session ends when its key changes: the check from holdSession compares the key
 * of its own time with the present one.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { aClock } from "../../core/aClock.testing";
import type { VoiceCaptureSettings } from "../settings/captureSettings";
import type { AudioProcessing } from "./processing/processedAudioTrack";
import { createProcessedAudioTrack } from "./processing/processedAudioTrack";
import type { NoiseSuppressionRuntimeState } from "./noiseSuppressionRuntime";
import type { MicrophoneProducer, MicrophoneSession } from "./microphoneSession";
import { createVoiceMicrophone } from "./voiceMicrophone";

// Vitest moves this call above the imports, so the microphone gets these fakes. Disposal still
// runs the clean-up functions, or a graph that was properly given up would look like one left
// running.
vi.mock("./processing/processedAudioTrack", () => ({
  createProcessedAudioTrack: vi.fn<() => void>(),
  disposeAudioProcessing: vi.fn<(processing: AudioProcessing | null) => void>((processing) =>
    processing?.cleanupFns.forEach((clean) => clean()),
  ),
}));

/**
 * A track that notes when it is stopped. As in the browser, stop fires no "ended" event; a test
 * plays the loss of a device by dispatching that event itself.
 */
class Track extends EventTarget {
  kind = "audio";
  enabled = true;
  readyState = "live";
  isStopped = false;
  constructor(readonly label: string) {
    super();
  }
  stop(): void {
    this.isStopped = true;
  }
  /**
   * Tells after the capture whether the browser really cancels the echo, since a request with
   * "ideal" may go unfulfilled.
   */
  getSettings = (): MediaTrackSettings => ({ echoCancellation: hasCanceller });
}

/** Every capture and every graph of a test, by the device and the kind of its track. */
let tracks: Track[];
let requests: MediaTrackConstraints[];
/**
 * Gives the name of the exception to throw, or null to allow the capture. It sees the request, so
 * it can turn down one device and allow another.
 */
let refuse: (request: MediaTrackConstraints) => string | null;
let hasDenoiser: boolean;
/** Of the browser. */
let hasCanceller: boolean;
let settings: VoiceCaptureSettings;

/**
 * What has not been stopped, in the order of creation. ["raw", "processed"] is one capture with
 * its graph; a second "raw" would be a microphone left open.
 */
const running = (): string[] =>
  tracks.filter((track) => !track.isStopped).map((track) => track.label);

beforeEach(() => {
  tracks = [];
  requests = [];
  refuse = () => null;
  hasDenoiser = true;
  hasCanceller = true;
  settings = {
    audioInputId: "",
    noiseSuppression: true,
    noiseSuppressionProfile: "ai",
    audioTuningMode: "auto",
    echoCancellation: true,
    micGain: 0.95,
    sonveil: { aggressiveness: 1, adaptivity: 1, reverbSuppression: 1, echoTailSuppression: 1 },
  };
  // Stubbed before each test, so that one that takes AudioWorkletNode away does not change the
  // next. Empty classes will do, since the graph is a fake.
  vi.stubGlobal("AudioContext", class {});
  vi.stubGlobal("AudioWorkletNode", class {});
  vi.stubGlobal("fetch", () => Promise.resolve());
  // Without configurable the second test could not define the property again.
  Object.defineProperty(navigator, "mediaDevices", {
    configurable: true,
    value: {
      async getUserMedia({ audio }: { audio: MediaTrackConstraints | true }) {
        const request = audio === true ? {} : audio;
        // Noted before the refusal, so that refused captures count in the number of requests as
        // well.
        requests.push(request);
        const refusal = refuse(request);
        if (refusal) {
          throw new DOMException("refused", refusal);
        }
        return aStream(new Track("raw"));
      },
    },
  });
  vi.mocked(createProcessedAudioTrack).mockImplementation(async (options) => {
    const track = new Track("processed");
    tracks.push(track);
    // The denoiser runs only where the platform has it and the caller asks for it. The clean-up
    // stops the processed track, so that a forgotten graph shows up in running().
    const processing = {
      gain: { gain: { value: options.micGain } },
      rnnoiseActive: hasDenoiser && options.attemptRnnoise,
      syncFarEndTracks() {},
      cleanupFns: [() => track.stop()],
    };
    return {
      track: track as unknown as MediaStreamTrack,
      processing: processing as unknown as AudioProcessing,
    };
  });
});

function aStream(track: Track): MediaStream {
  tracks.push(track);
  return { getTracks: () => [track], getAudioTracks: () => [track] } as unknown as MediaStream;
}

function aSession() {
  const session = {
    key: 1,
    connected: true,
    muted: false,
    producer: null as MicrophoneProducer | null,
    log: [] as string[],
    failures: [] as unknown[],
    runtime: null as NoiseSuppressionRuntimeState | null,
    // Called in the middle of publishing, when the producer is not in the slot yet. Tests use it
    // to change something at just that moment.
    produced: (): unknown => null,
    // Lets a test fail a swap, or end the session while the swap is under way.
    replaceTrack: async () => {},
    isContextOpen: false,
  };
  const produce = async ({ track }: { track?: MediaStreamTrack }) => {
    session.log.push("produce");
    // Read before the hook runs, so a change made in the hook leaves the producer with an outdated
    // state, which the microphone has to put right afterwards.
    const paused = !track!.enabled;
    session.produced();
    return {
      id: `p${session.log.length}`,
      track: track!,
      paused,
      close: () => session.log.push("close"),
      pause: () => session.log.push("pause"),
      resume: () => session.log.push("resume"),
      async replaceTrack() {
        session.log.push("replace");
        await session.replaceTrack();
      },
    };
  };
  const context = { state: "running" } as AudioContext;
  const { clock, pass } = aClock();
  const dependencies: MicrophoneSession<MicrophoneProducer> = {
    audio: {
      ensureAudioContext() {
        // Shows whether a context was asked for at all: a session that ended during the capture
        // must not open one.
        session.isContextOpen = true;
        return context;
      },
      resumeAudioContext: async () => true,
    },
    clock,
    isMuted: () => session.muted,
    farEndTracks: () => [],
    settings: () => settings,
    holdSession() {
      // The key is copied now and compared later, so raising session.key makes the checks handed
      // out earlier false.
      const { key } = session;
      return () => session.key === key;
    },
    isConnected: () => session.connected,
    produce: () => produce,
    slot: {
      get: () => session.producer,
      put(producer) {
        session.producer = producer;
      },
      close() {
        session.producer?.close();
        session.producer = null;
      },
    },
    async sendPaused(_id, isPaused) {
      session.log.push(isPaused ? "sendPaused" : "sendResumed");
    },
    onPublished() {},
    onNoiseRuntime(runtime) {
      session.runtime = runtime;
    },
    onFailure: (error) => session.failures.push(error),
    onLost: () => session.failures.push("lost"),
    onInputLost() {
      // Clears the choice as the room does, so that the next look at the settings finds the
      // system's device.
      settings = { ...settings, audioInputId: "" };
      session.log.push("input lost");
    },
    onInputFine() {},
    telemetry: { source: "guild_voice", subject: () => ({}), sent: new Map() },
  };
  const microphone = createVoiceMicrophone(dependencies);
  const mute = (isMuted: boolean): void => {
    // Set before the call: applyMute takes no value and asks the session for it.
    session.muted = isMuted;
    microphone.applyMute();
  };
  return { session, microphone, mute, pass };
}

describe("the microphone is treated as well as the platform can", () => {
  test.each([
    { what: "by the denoiser", engine: "rnnoise-ai", reason: null, left: ["raw", "processed"] },
    {
      what: "by the browser when the denoiser does not start",
      // The denoiser is found missing only once the graph exists. The first capture was made
      // without the browser's suppression, so a second one asks for it, and the first must be
      // stopped.
      without: () => (hasDenoiser = false),
      engine: "browser",
      reason: "rnnoise-unavailable",
      left: ["raw", "processed"],
      browserNs: [false, { ideal: true }],
    },
    {
      what: "by the browser when its sound does not fit into the graph",
      // Only the first graph fails. The second capture is then published as it is, without a
      // processed track.
      without: () => vi.mocked(createProcessedAudioTrack).mockRejectedValueOnce(new Error("rate")),
      engine: "browser",
      reason: "browser-fallback",
      left: ["raw"],
      browserNs: [false, { ideal: true }],
    },
    {
      what: "by the graph alone without processors on the audio thread",
      // This is known before the capture, so a single request asks for the browser's suppression
      // straight away.
      without: () => vi.stubGlobal("AudioWorkletNode", undefined),
      engine: "local",
      reason: "audioworklet-unavailable",
      left: ["raw", "processed"],
      browserNs: [{ ideal: true }],
    },
    {
      what: "not at all when the user wants none",
      // A gain of 1.005 is close enough to 1 that no graph is built for it: only the raw track is
      // left.
      without: () => (settings = { ...settings, noiseSuppression: false, micGain: 1.005 }),
      engine: "off",
      reason: null,
      left: ["raw"],
    },
  ])("$what", async ({ without, engine, reason, left, browserNs = [false] }) => {
    without?.();
    const { session, microphone } = aSession();
    await microphone.start();
    expect(session.runtime).toMatchObject({ engine, degradedReason: reason });
    expect(running()).toEqual(left);
    expect(requests.map((request) => request.noiseSuppression)).toEqual(browserNs);
  });
});

// "has" is what the browser reports after the capture. The graph cancels the echo itself only
// where that is wanted and the browser does not do it, as in the second row.
test.each([
  { wants: true, has: true, asked: { ideal: true }, own: false },
  { wants: true, has: false, asked: { ideal: true }, own: true },
  { wants: false, has: false, asked: false, own: false },
])("the echo is the browser's to cancel where it can: %o", async ({ wants, has, asked, own }) => {
  hasCanceller = has;
  // Also where nothing else is to be done with the sound.
  for (const noiseSuppression of [true, false]) {
    requests = [];
    // Forgets the graphs of the previous round, so that at(0) is one of this round, or undefined
    // where none was built.
    vi.mocked(createProcessedAudioTrack).mockClear();
    // With a gain of 1, and in the second round no suppression, the echo is the only reason left
    // to build a graph.
    settings = { ...settings, noiseSuppression, micGain: 1, echoCancellation: wants };
    await aSession().microphone.start();
    // One request in each case: a browser without a canceller must not lead to a second capture.
    expect(requests.map(({ echoCancellation }) => echoCancellation)).toEqual([asked]);
    const graph = vi.mocked(createProcessedAudioTrack).mock.calls.at(0)?.[0];
    expect(graph?.enableAec ?? false).toBe(own);
  }
});

describe("a session that ends meanwhile", () => {
  test("during the capture: nothing is published", async () => {
    const { session, microphone } = aSession();
    const start = microphone.start();
    // The capture is still pending here. Its track arrives for a session that is gone, so it has
    // to be stopped and not published.
    session.key = 2;
    await start;
    expect([session.log, running(), session.isContextOpen]).toEqual([[], [], false]);
  });

  test("while the graph is built: nobody is asked for his microphone again", async () => {
    const { session, microphone } = aSession();
    vi.mocked(createProcessedAudioTrack).mockImplementationOnce(async () => {
      // A graph that fails usually leads to a second capture. As the session is over, that would
      // ask somebody who has left, so one request and no failure are expected.
      session.key = 2;
      throw new Error("closed");
    });
    await microphone.start();
    expect([requests.length, session.log, session.failures, running()]).toEqual([1, [], [], []]);
  });

  test("during a swap: the next session's microphone stays", async () => {
    const { session, microphone } = aSession();
    await microphone.start();
    // The producer of the next session writes "wrong" when it is closed, which would show that the
    // old swap had laid hands on it.
    const next = { ...session.producer!, close: () => session.log.push("wrong") };
    session.replaceTrack = async () => {
      // The session ends and the next one fills the slot while the swap still waits. The one
      // "close" in the log comes from this call to end.
      microphone.end();
      session.key = 2;
      session.producer = next;
    };
    await microphone.restart();
    expect(session.producer).toBe(next);
    expect(session.log).toEqual(["produce", "replace", "close"]);
    expect([session.failures, running()]).toEqual([[], []]);
  });
});

describe("changed settings", () => {
  const captures = (): number => requests.length;

  test("during a capture lead to one more, however many they are", async () => {
    const { session, microphone } = aSession();
    const start = microphone.start();
    // Changed while the first capture is under way. It and the next change share one further
    // capture, which takes the latest settings: two requests in all, and "basic".
    settings = { ...settings, echoCancellation: false };
    const first = microphone.applySettings();
    settings = { ...settings, noiseSuppressionProfile: "standard" };
    await Promise.all([start, first, microphone.applySettings()]);
    expect([captures(), session.runtime?.requestedMode]).toEqual([2, "basic"]);

    // The restart is the third capture, and both changes during it share the fourth. The first of
    // them is already outdated when that begins, so the engine ends as "off".
    const restart = microphone.restart();
    settings = { ...settings, noiseSuppressionProfile: "ai" };
    void microphone.applySettings();
    settings = { ...settings, noiseSuppression: false, micGain: 1 };
    await Promise.all([restart, microphone.applySettings()]);
    expect([captures(), session.runtime?.engine]).toEqual([4, "off"]);
  });

  test("that nothing listens to cost nothing", async () => {
    const { microphone } = aSession();
    await microphone.start();
    settings = { ...settings, sonveil: { ...settings.sonveil, adaptivity: 0 } };
    await microphone.applySettings();
    expect(captures()).toBe(1);
  });

  test("of the gain are heard without another capture while a graph runs", async () => {
    const { microphone } = aSession();
    await microphone.start();
    // The fake is asynchronous, so its recorded result is a promise, which gives the same graph
    // that the microphone uses.
    const graph = await vi.mocked(createProcessedAudioTrack).mock.results.at(-1)!.value;
    settings = { ...settings, micGain: 1.5 };
    await microphone.applySettings();
    expect([captures(), graph.processing.gain.gain.value]).toEqual([1, 1.5]);
  });

  test("of a gain that needs the limiter now lead to a graph with one", async () => {
    // Without noise suppression the gain is what calls for a graph, and 0.5 only makes the sound
    // quieter, so it needs no limiter.
    settings = { ...settings, noiseSuppression: false, micGain: 0.5 };
    const { microphone } = aSession();
    await microphone.start();
    settings = { ...settings, micGain: 1.5 };
    await microphone.applySettings();
    // The last two calls are taken, since the record may still hold graphs of earlier tests.
    const graphs = vi.mocked(createProcessedAudioTrack).mock.calls.slice(-2);
    expect(graphs.map(([{ limitAudio }]) => limitAudio)).toEqual([false, true]);
    // The graph has its limiter by now, so going from 1.5 to 1.8 changes only the gain and the
    // number of captures stays at two.
    settings = { ...settings, micGain: 1.8 };
    await microphone.applySettings();
    expect(captures()).toBe(2);
  });

  test("before anybody asked for a microphone publish none", async () => {
    const { session, microphone } = aSession();
    settings = { ...settings, micGain: 2 };
    await microphone.applySettings();
    expect(session.log).toEqual([]);
  });
});

// With the first refusal the chosen device is gone: the choice is cleared and the user told. With
// the second it is merely busy, so the system's device stands in and the choice is kept.
test.each([
  { refusal: "OverconstrainedError", log: ["produce", "input lost"], chosen: "" },
  { refusal: "NotReadableError", log: ["produce"], chosen: "usb" },
])("a chosen microphone that fails with $refusal", async ({ refusal, log, chosen }) => {
  settings = { ...settings, audioInputId: "usb" };
  // Refuses only a request that insists on one device, so the second attempt with the system's
  // device succeeds.
  refuse = ({ deviceId }) => ((deviceId as { exact?: string })?.exact ? refusal : null);
  const { session, microphone } = aSession();
  await microphone.start();
  // Must not capture again, neither for the choice that was cleared nor for the one that is not in
  // use: two requests remain two.
  await microphone.applySettings();
  expect([session.log, settings.audioInputId, requests.length]).toEqual([log, chosen, 2]);
});

test("who says no to the browser's question, or has left, is not asked again", async () => {
  settings = { ...settings, audioInputId: "usb" };
  const { session, microphone } = aSession();
  refuse = () => "NotAllowedError";
  await microphone.start();
  // A refusal holds for the other devices too, so the system's device is not tried after it, and
  // the failure is reported once.
  expect([requests.length, session.failures]).toMatchObject([1, [{ name: "NotAllowedError" }]]);
  refuse = () => {
    // The user leaves while the device fails. The second attempt that such a failure usually gets
    // is dropped, and nothing is reported to the session that is gone.
    session.key = 2;
    return "NotReadableError";
  };
  await microphone.start();
  expect([requests.length, session.failures.length]).toEqual([2, 1]);
});

test.each([
  { answer: "yes", left: ["raw"], asked: 2 },
  { answer: "no", left: [], asked: 1 },
])("who is brought back while he is still asked answers once: $answer", async (given) => {
  settings = { ...settings, noiseSuppression: false, micGain: 1 };
  const { session, microphone } = aSession();
  const { mediaDevices } = navigator;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  let answer = (): void => {};
  // The first request waits for the answer. Once it is given, the earlier function is back, so a
  // later request is answered without waiting.
  mediaDevices.getUserMedia = async (request) => {
    await new Promise<void>((resolve) => (answer = resolve));
    mediaDevices.getUserMedia = open;
    return open(request);
  };
  const starts = [microphone.start()];
  // The line is cut twice while the question is open, which makes three starts for one question.
  for (let cut = 0; cut < 2; cut += 1) {
    microphone.end();
    session.key += 1;
    starts.push(microphone.start());
  }
  refuse = () => (given.answer === "no" ? "NotAllowedError" : null);
  answer();
  await Promise.all(starts);
  // After a yes, the first capture belongs to a session that is gone and is stopped; a second one
  // serves the last start. A no holds for the last start too, without another question.
  expect([requests.length, running()]).toEqual([given.asked, given.left]);
  expect(session.failures).toHaveLength(given.answer === "no" ? 1 : 0);
});

test("muted, it is published without a sound", async () => {
  const { session, microphone, mute } = aSession();
  session.muted = true;
  await microphone.start();
  // The server is told at once here: nobody has heard a voice yet whose end would have to be
  // waited for.
  expect(session.log).toEqual(["produce", "pause", "sendPaused"]);
  expect(tracks[0]!.enabled).toBe(false);
  mute(false);
  expect(session.log.slice(3)).toEqual(["resume", "sendResumed"]);
  expect(tracks[0]!.enabled).toBe(true);
});

test("shut, it is silent at once, and held back by the server when the others have heard it end", async () => {
  const { session, microphone, mute, pass } = aSession();
  await microphone.start();
  const logOf = (step: () => void): string[] => {
    // Empties the array instead of replacing it, so what comes back is the session's own log with
    // only the entries of this step.
    session.log.length = 0;
    step();
    return session.log;
  };
  expect(logOf(() => mute(true))).toEqual(["pause"]);
  expect(tracks[0]!.enabled).toBe(false);
  // One millisecond short of the 200 after which the server is told.
  expect(logOf(() => pass(199))).toEqual([]);
  // Opened again in time: the planned message is dropped, and as the server never heard of a
  // pause, it needs no resume either.
  expect(logOf(() => mute(false))).toEqual(["resume"]);
  mute(true);
  expect(logOf(() => pass(199))).toEqual([]);
  // 199 and 1 make the 200 ms, counted from the second shutting: the first must not have left a
  // timer behind.
  expect(logOf(() => pass(1))).toEqual(["sendPaused"]);
  expect(logOf(() => mute(false))).toEqual(["resume", "sendResumed"]);
  mute(true);
  // The end has to drop the planned message too, or it would be sent for a producer that is gone.
  microphone.end();
  expect(logOf(() => pass(200))).toEqual([]);
});

test("shut while it is being published, it is silent at once", async () => {
  const { session, microphone, mute } = aSession();
  const isHeard: boolean[] = [];
  session.produced = () => {
    // Shut before there is a producer to pause, so only the track itself can be silenced at this
    // moment. The pause and the message follow after publishing.
    mute(true);
    isHeard.push(tracks[0]!.enabled);
  };
  await microphone.start();
  expect(isHeard).toEqual([false]);
  expect(session.log.at(-1)).toBe("sendPaused");
});

test("opened while it is being published, it is not left paused", async () => {
  settings = { ...settings, noiseSuppression: false, micGain: 1 };
  const { session, microphone } = aSession();
  session.muted = true;
  // Only the flag changes, without applyMute, so the microphone has to compare the producer with
  // the wish once more after publishing. The server was never told of a pause, so the log has no
  // "sendResumed".
  session.produced = () => (session.muted = false);
  await microphone.start();
  expect(session.log).toEqual(["produce", "resume"]);
});

describe("failures", () => {
  test("of a restart leave the earlier microphone in use", async () => {
    const { session, microphone } = aSession();
    await microphone.start();
    // The new capture fails before anything of the old one is given up, so the producer and both
    // of its tracks stay in use.
    refuse = () => "NotReadableError";
    await microphone.restart();
    expect(session.failures).toMatchObject([{ name: "NotReadableError" }]);
    expect([session.producer !== null, running()]).toEqual([true, ["raw", "processed"]]);
  });

  test("of a swap lead to a microphone published anew", async () => {
    const { session, microphone } = aSession();
    await microphone.start();
    // The swap fails although the new capture is good. The old producer is closed and a new one
    // published, and no failure is reported, since the user loses nothing.
    session.replaceTrack = () => Promise.reject(new Error("refused"));
    await microphone.restart();
    expect(session.log).toEqual(["produce", "replace", "close", "produce"]);
    expect([session.failures, running()]).toEqual([[], ["raw", "processed"]]);
  });

  test("of the device end the microphone, but not after the user left", async () => {
    const { session, microphone } = aSession();
    await microphone.start();
    // The device belongs to the raw track, the first one made; the processed track does not end
    // with it.
    const unplug = () => tracks[0]!.dispatchEvent(new Event("ended"));
    unplug();
    expect(session.failures).toEqual(["lost"]);
    expect([session.producer, running()]).toEqual([null, []]);

    await microphone.start();
    microphone.end();
    // The last two tracks are the raw and the processed one of the second start, so at(-2) is the
    // captured one. After end its loss is no news, and the count stays at one.
    tracks.at(-2)!.dispatchEvent(new Event("ended"));
    expect(session.failures).toHaveLength(1);
  });

  test("of the device before anybody could listen for them end the microphone as well", async () => {
    const { session, microphone } = aSession();
    session.produced = () => {
      // The event is fired while the microphone is still being published. Whoever starts to listen
      // later can learn of the loss only from readyState, so both are set.
      tracks[0]!.readyState = "ended";
      tracks[0]!.dispatchEvent(new Event("ended"));
    };
    await microphone.start();
    expect(session.failures).toEqual(["lost"]);
    expect([session.producer, running()]).toEqual([null, []]);
  });
});
