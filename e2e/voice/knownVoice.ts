/** How far a voice swings at its microphone, of all that a microphone takes. */
const LOUDNESS = 0.2;
/** The last 0.7 seconds. */
const WINDOW = 32_768;

let shared: AudioContext | undefined;
const context = (): AudioContext => (shared ??= new AudioContext({ sampleRate: 48_000 }));

/** Puts a voice of known loudness in the place of a made-up microphone's sound. */
export function speak(captured: MediaStream): void {
  for (const track of captured.getAudioTracks()) {
    const voice = new OscillatorNode(context(), { type: "sawtooth", frequency: 140 });
    const microphone = new MediaStreamAudioDestinationNode(context(), { channelCount: 1 });
    voice.connect(new GainNode(context(), { gain: LOUDNESS })).connect(microphone);
    voice.start();
    const spoken = microphone.stream.getAudioTracks()[0]!;
    // There is no echo in it, and nothing to cancel.
    spoken.getSettings = () => ({ echoCancellation: true });
    track.stop();
    captured.removeTrack(track);
    captured.addTrack(spoken);
  }
}

type Arrival = "as spoken" | "not heard" | "too loud";
const arrivals = new WeakMap<MediaStreamTrack, () => Arrival>();

/** How a voice arrives: "too loud" for good, once it came with noise or a crack. */
export function arrivalOf(received: MediaStreamTrack): Arrival {
  const arrival = arrivals.get(received) ?? listenTo(received);
  arrivals.set(received, arrival);
  return arrival();
}

function listenTo(received: MediaStreamTrack): () => Arrival {
  const analyser = new AnalyserNode(context(), { fftSize: WINDOW });
  context()
    .createMediaStreamSource(new MediaStream([received]))
    .connect(analyser);
  const samples = new Float32Array(WINDOW);
  let loudest = 0;

  function listen(): void {
    analyser.getFloatTimeDomainData(samples);
    loudest = Math.max(loudest, loudnessOf(samples));
    if (received.readyState === "ended") clearInterval(listening);
  }
  // Often enough to miss nothing.
  const listening = setInterval(listen, 300);

  return () => {
    listen();
    if (loudest > 2 * LOUDNESS) return "too loud";
    return loudnessOf(samples.subarray(-WINDOW / 8)) > LOUDNESS / 2 ? "as spoken" : "not heard";
  };
}

const loudnessOf = (samples: Float32Array): number =>
  samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0);
