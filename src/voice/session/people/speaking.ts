/*
 * Measures a short window of sound for each analysed member and writes the ids of those who speak
 * into the room's state. Two things drive it: changes of `remoteStreams` add and release the
 * analysers of the others, and `connected` starts and ends the ticks that read them. Both share
 * the `analysed` map, to which `registerAnalyser` also lets a caller add a stream directly.
 */
import type { Id } from "../../../core/records";
import type { RoomBase } from "../roomBase";
import type { Loudness } from "./loudness";

/** Hears who speaks, and keeps `speakingIds`. */
export interface SpeakingDetection {
  /** Listens to the member's stream, in place of an earlier one. */
  readonly registerAnalyser: (userId: Id, stream: MediaStream | null | undefined) => void;
  /** The session is over. */
  readonly end: () => void;
}

const TICK_MS = 200;
const WINDOW_SAMPLES = 512;

interface Analysed {
  track: MediaStreamTrack;
  source: MediaStreamAudioSourceNode;
  analyser: AnalyserNode;
}

export function speakingDetection(room: RoomBase): SpeakingDetection {
  const { kind, state, dependencies, audio } = room;
  const analysed = new Map<Id, Analysed>();
  /** Outlives a new analyser: what is noise around a member stays the same. */
  const loudness = new Map<Id, Loudness>();
  // One buffer for all members: each reading overwrites the one before, so it has to be judged at
  // once.
  const samples = new Uint8Array(WINDOW_SAMPLES);

  function registerAnalyser(userId: Id, stream: MediaStream | null | undefined): void {
    const track = stream?.getAudioTracks()[0];
    if (!stream || !track) return;
    // Released first, so that a failure below leaves no analyser on the old track.
    release(userId);
    const context = audio.ensureAudioContext();
    if (!context) return;
    try {
      const source = context.createMediaStreamSource(stream);
      const analyser = context.createAnalyser();
      analyser.fftSize = WINDOW_SAMPLES;
      source.connect(analyser);
      analysed.set(userId, { track, source, analyser });
    } catch {
      // Firefox can't listen to sound of another sample rate: he is heard, without a mark.
    }
  }

  function release(userId: Id): void {
    const entry = analysed.get(userId);
    analysed.delete(userId);
    entry?.source.disconnect();
    entry?.analyser.disconnect();
  }

  function tick(): void {
    const now = dependencies.clock.now();
    const speaking = new Set<Id>();
    for (const [userId, { analyser }] of analysed) {
      analyser.getByteTimeDomainData(samples);
      const heard = loudness.get(userId) ?? kind.createLoudness();
      loudness.set(userId, heard);
      if (heard.isSpeaking(samples, now)) speaking.add(userId);
    }
    const { speakingIds } = state.getState();
    // With equal sizes, one new id is enough to tell the sets apart: {1, 2} after {1, 3} is
    // written because of 2. The same ids leave the old set in place, and nobody is notified.
    if (speaking.size !== speakingIds.size || [...speaking].some((id) => !speakingIds.has(id))) {
      state.setState({ speakingIds: speaking });
    }
  }

  function listen(): () => void {
    let isOver = false;
    function next(): void {
      if (isOver) return;
      tick();
      // Asked anew after each tick, so a change of pace takes hold with the following one.
      if (kind.hearsEveryFrame?.()) dependencies.clock.nextFrame(next);
      else dependencies.clock.after(TICK_MS, next);
    }
    dependencies.clock.after(TICK_MS, next);
    // The wait under way is not cancelled; its callback still comes, sees the flag and does
    // nothing.
    return () => void (isOver = true);
  }

  function hearOthers(): void {
    const { remoteStreams } = state.getState();
    const ownId = room.ownId();
    for (const userId of analysed.keys()) {
      // The member's own analyser has no entry in `remoteStreams` and would otherwise be released
      // at each change.
      if (userId !== ownId && !remoteStreams.some((remote) => remote.userId === userId)) {
        release(userId);
        loudness.delete(userId);
      }
    }
    for (const { userId, stream } of remoteStreams) {
      // The track is compared, since a member's stream object stays the same when its track is
      // replaced. Where listening failed there is no entry, so the next change tries again.
      if (analysed.get(userId)?.track !== stream.getAudioTracks()[0]) {
        registerAnalyser(userId, stream);
      }
    }
  }

  room.follow(() => [state.getState().remoteStreams], hearOthers);
  room.follow(
    () => [state.getState().connected],
    (connected) => (connected ? listen() : undefined),
  );

  return {
    registerAnalyser,
    end() {
      [...analysed.keys()].forEach(release);
      loudness.clear();
      state.setState({ speakingIds: new Set() });
    },
  };
}
