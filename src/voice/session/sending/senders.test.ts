/*
 * Checks the path of a microphone or camera track from the device's constraints to the parameters
 * of its sender. The constraint and codec tests compare plain results. The sender tests run the
 * tuning against a fake that records what it is given, and the last ones let the publishing or the
 * track refuse, to show that the caller is spared.
 */
import { describe, expect, test, vi } from "vitest";
import {
  getVoiceCameraConstraints,
  getVoiceCameraProducerConfig,
} from "../../pictures/cameraCapture";
import { produceCameraTrack } from "../../pictures/cameraPublishing";
import { getVoiceAudioConstraints } from "../../microphone/microphoneConstraints";
import { getVoiceOpusCodecOptions } from "../../microphone/opusOptions";
import { tuneAudioProducerSender, tuneVideoProducerSender } from "./senderTuning";
import { forceSrgbTrack } from "../../pictures/srgbTrack";

describe("what is asked of a device", () => {
  test.each([
    { options: false, aec: { ideal: true }, ns: false, agc: false },
    {
      options: { withBrowserNs: false, noiseSuppression: true, echoCancellation: false },
      aec: false,
      ns: { ideal: true },
      agc: false,
    },
    { options: { autoGainControl: true }, aec: { ideal: true }, ns: { ideal: true }, agc: true },
  ])("of a microphone with $options", ({ options, aec, ns, agc }) => {
    // `agc &&` keeps false as a plain false and turns true into a wish. The advanced entry takes
    // plain booleans, so there `ns` counts as on unless it is exactly false.
    expect(getVoiceAudioConstraints(options)).toMatchObject({
      echoCancellation: aec,
      noiseSuppression: ns,
      autoGainControl: agc && { ideal: true },
      channelCount: { ideal: 1, max: 1 },
      advanced: [{ noiseSuppression: ns !== false, googNoiseSuppression2: ns !== false }],
    });
  });

  test("a camera is named only when one is chosen", () => {
    // A name of blanks alone counts as no choice, and a real one is trimmed before it is demanded
    // with `exact`.
    expect(getVoiceCameraConstraints("  ")).not.toHaveProperty("deviceId");
    expect(getVoiceCameraConstraints(" a ")).toHaveProperty("deviceId", { exact: "a" });
  });
});

test.each([
  [0, 128_000],
  ["loud", 128_000],
  [600_000, 510_000],
  [100, 6_000],
])("a voice asked for at %s bits a second gets %s", (asked, given) => {
  // Zero and text fall back to 128,000, while real numbers are held between 6,000 and 510,000.
  expect(getVoiceOpusCodecOptions(asked).opusMaxAverageBitrate).toBe(given);
});

describe("a published track's sender", () => {
  // Hands out the same parameters on every read and records what is written. `tuned` looks at the
  // first write only when called, so it must come after the tuning; it gives undefined if nothing
  // was written.
  function aSender(parameters: object) {
    const setParameters = vi.fn<(parameters: RTCRtpSendParameters) => Promise<void>>();
    const rtpSender = { getParameters: () => parameters, setParameters };
    const tuned = () => setParameters.mock.calls[0]?.[0];
    return { producer: { rtpSender: rtpSender as unknown as RTCRtpSender }, tuned };
  }

  // The smallest layer comes first, as the expected bitrates below show.
  const layers = getVoiceCameraProducerConfig().encodings;
  // With a ceiling of 400,000 the quarter size keeps its own 180,000, while the half size is cut
  // from 650,000 to 400,000. The same small layer alone gets the full default of 1,800,000, since
  // caps by size hold only among several. An empty list still yields one encoding, held to
  // 4,000,000.
  test.each([
    { what: "three layers", encodings: layers, ceiling: 1_800_000, to: [180_000, 650_000, 1.8e6] },
    { what: "a low ceiling", encodings: layers, ceiling: 400_000, to: [180_000, 400_000, 400_000] },
    { what: "one small layer", encodings: [layers[0]!], ceiling: undefined, to: [1_800_000] },
    { what: "no layer at all", encodings: [], ceiling: 9e9, to: [4_000_000] },
  ])("of a camera with $what", async ({ encodings, ceiling, to }) => {
    const { producer, tuned } = aSender({ encodings, degradationPreference: "balanced" });
    await tuneVideoProducerSender(producer, ceiling);
    expect(tuned()?.encodings.map((encoding) => encoding.maxBitrate)).toEqual(to);
    expect(tuned()?.degradationPreference).toBe("maintain-framerate");
  });

  test("of a microphone keeps what it had", async () => {
    // The preference "balanced" and the `rid` must both survive: audio fills in a preference only
    // where none is set, and encodings are merged, not replaced.
    const { producer, tuned } = aSender({
      encodings: [{ rid: "a" }],
      degradationPreference: "balanced",
    });
    await tuneAudioProducerSender(producer);
    expect(tuned()).toEqual({
      encodings: [
        { rid: "a", maxBitrate: 128_000, dtx: true, priority: "high", networkPriority: "high" },
      ],
      degradationPreference: "balanced",
    });
  });

  test("may be missing or refuse", async () => {
    const refusing = {
      getParameters: () => ({ encodings: [{}] }),
      setParameters: () => Promise.reject(new Error("refused")),
    } as unknown as RTCRtpSender;
    // Covers both quiet ways out: no sender at all, and a sender whose rejection is swallowed.
    await expect(tuneAudioProducerSender({})).resolves.toBeUndefined();
    await expect(tuneVideoProducerSender({ rtpSender: refusing })).resolves.toBeUndefined();
  });
});

test("a camera that is refused in three sizes is published in one", async () => {
  // Only the first attempt fails; every later one succeeds, so the second call shows what was
  // tried instead.
  const produce = vi
    .fn<(options: object) => Promise<object>>()
    .mockRejectedValueOnce(new Error("layers"))
    .mockResolvedValue({});
  const { refusals } = await produceCameraTrack({} as MediaStreamTrack, produce);
  // The first error is handed back beside the success, not thrown.
  expect(refusals).toEqual([new Error("layers")]);
  expect(produce.mock.calls[1]![0]).toMatchObject({
    appData: { mediaTag: "camera" },
    encodings: [{ scaleResolutionDownBy: 1 }],
  });
});

test.each([
  { colorSpace: ["SRGB", "p3"], applied: 1 },
  { colorSpace: ["p3"], applied: 0 },
])("a camera with $colorSpace", async ({ colorSpace, applied }) => {
  // It always rejects, so the awaited call also proves that a refused constraint does not fail the
  // camera. The first row shows that the case of the name doesn't matter.
  const applyConstraints = vi.fn<() => Promise<void>>().mockRejectedValue(new Error("refused"));
  const track = { getCapabilities: () => ({ colorSpace }), applyConstraints };
  await forceSrgbTrack(track as unknown as MediaStreamTrack);
  expect(applyConstraints).toHaveBeenCalledTimes(applied);
});
