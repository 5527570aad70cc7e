interface VoiceAudioOptions {
  /** The browser's own noise suppression; on unless refused. */
  withBrowserNs?: boolean;
  /** On when absent. */
  echoCancellation?: boolean;
  /** As `withBrowserNs` when absent. */
  noiseSuppression?: boolean;
  /** Off when absent. */
  autoGainControl?: boolean;
}

/** Some engines obey these older names only, and ignore the standard ones. */
interface EngineSwitches extends MediaTrackConstraintSet {
  googEchoCancellation: boolean;
  googNoiseSuppression: boolean;
  googNoiseSuppression2: boolean;
  googAutoGainControl: boolean;
  googAutoGainControl2: boolean;
  googHighpassFilter: boolean;
  googTypingNoiseDetection: boolean;
  googAudioMirroring: boolean;
}

/** The device is for the caller to add. */
export function getVoiceAudioConstraints(
  options: boolean | VoiceAudioOptions = true,
): MediaTrackConstraints {
  const given = typeof options === "boolean" ? { withBrowserNs: options } : options;
  const echoCancellation = given.echoCancellation ?? true;
  const noiseSuppression = given.noiseSuppression ?? given.withBrowserNs ?? true;
  const autoGainControl = given.autoGainControl ?? false;
  const engineSwitches: EngineSwitches = {
    echoCancellation,
    noiseSuppression,
    autoGainControl,
    googEchoCancellation: echoCancellation,
    googNoiseSuppression: noiseSuppression,
    googNoiseSuppression2: noiseSuppression,
    googAutoGainControl: autoGainControl,
    googAutoGainControl2: autoGainControl,
    googHighpassFilter: true,
    googTypingNoiseDetection: true,
    googAudioMirroring: false,
  };
  return {
    echoCancellation: wanted(echoCancellation),
    noiseSuppression: wanted(noiseSuppression),
    autoGainControl: wanted(autoGainControl),
    channelCount: { ideal: 1, max: 1 },
    sampleRate: { ideal: 48_000, max: 48_000 },
    sampleSize: { ideal: 16 },
    latency: { ideal: 0.01, max: 0.05 },
    advanced: [engineSwitches],
  } as MediaTrackConstraints;
}

/** A device may lack what is wanted; what is refused must be off. */
function wanted(isOn: boolean): ConstrainBoolean {
  return isOn ? { ideal: true } : false;
}

/** Whether the browser takes the echo out of this microphone: some browsers can't, or not out of each. */
export function cancelsEcho(microphone: MediaStreamTrack): boolean {
  return Boolean(microphone.getSettings().echoCancellation);
}
