/*
 * Mounts the real provider over a fake `navigator.mediaDevices` and drives the voice store through
 * it. A reader component hands the store out, so tests can call its operations and inspect its
 * state without drawing. Device changes and other tabs are imitated by events, and unmounting
 * shows that the provider stops listening to both. Stored choices are cleared before each test,
 * since the store shares `localStorage` with them.
 */
import { act, render } from "@testing-library/react";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { useVoice, useVoiceStore, VoiceProvider, type VoiceStore } from "./VoiceProvider";

let devices: MediaDeviceInfo[];
let mediaDevices: EventTarget;

beforeEach(() => {
  localStorage.clear();
  devices = [];
  // The list is read at each call, so a test swaps `devices` and fires "devicechange" to imitate
  // plugging.
  mediaDevices = Object.assign(new EventTarget(), { enumerateDevices: async () => devices });
  Object.defineProperty(navigator, "mediaDevices", { value: mediaDevices, configurable: true });
});

function aDevice(kind: MediaDeviceKind, deviceId: string): MediaDeviceInfo {
  return { kind, deviceId, label: "", groupId: "", toJSON: () => ({}) };
}

async function mountProvider(): Promise<{ store: VoiceStore; unmount: () => void }> {
  let store: VoiceStore | undefined;
  function Reader() {
    store = useVoiceStore();
    return null;
  }
  const { unmount } = render(
    <VoiceProvider>
      <Reader />
    </VoiceProvider>,
  );
  // An empty async act lets the promise of the first device list settle, so the store has dealt
  // with it before a test looks.
  await act(async () => {});
  return { store: store!, unmount };
}

describe("requests", () => {
  test("a leave ends the session's state at once and keeps the rest", async () => {
    const { store } = await mountProvider();
    const voice = store.getState();
    const speaking = new Set([1]);
    voice.setVoiceChannel({ id: 7, name: "Голосовой", type: "voice", position: 0 });
    // The function form gets the current channel and here adds the guild to it, which the state
    // below shows merged.
    voice.setVoiceChannel((channel) => channel && { ...channel, guildId: 3 });
    voice.setVoiceMode("full");
    voice.setVoiceUserIds([1, 2]);
    voice.setVoiceSpeakingIds(speaking);
    voice.setVoiceConnected(true);
    voice.setVoiceLeft(true);
    voice.requestJoin();
    expect(store.getState()).toMatchObject({ voiceChannel: { id: 7, guildId: 3 }, joinToken: 1 });

    const seen = vi.fn<() => void>();
    store.subscribe(seen);
    voice.leaveVoice();
    // One notification for the whole leave: subscribers never see a half-ended session, such as no
    // channel but still connected.
    expect(seen).toHaveBeenCalledTimes(1);
    expect(store.getState()).toMatchObject({
      voiceChannel: null,
      voiceMode: "hidden",
      voiceUserIds: [],
      voiceConnected: false,
      voiceLeft: false,
      joinToken: 1,
    });
    expect(store.getState().voiceSpeakingIds.size).toBe(0);
    // The caller's set must not be emptied in place; the state gets another one.
    expect(speaking.size).toBe(1);
  });

  test("only a channel's id moves the focus", async () => {
    const { store } = await mountProvider();
    // The text "7" is taken as the number 7; zero, a negative, a word and null that follow are
    // ignored and leave it standing.
    for (const id of ["7", 0, -3, "general", null]) {
      store.getState().requestFocus(id);
    }
    expect(store.getState()).toMatchObject({ focusChannelId: 7 });
  });
});

describe("devices", () => {
  const chosen = () => localStorage.getItem("voiceAudioInputId");

  test("the system's own choices are no devices of their own", async () => {
    // The empty id, "default" and "communications" are dropped, which leaves a and b; each kind
    // goes to its own list.
    devices = ["", "default", "communications", "a", "b"].map((id) => aDevice("audioinput", id));
    devices.push(aDevice("audiooutput", "s"), aDevice("videoinput", "c"));
    const { store } = await mountProvider();
    expect(store.getState().audioInputDevices.map((device) => device.deviceId)).toEqual(["a", "b"]);
    expect(store.getState().audioOutputDevices.map((device) => device.deviceId)).toEqual(["s"]);
  });

  test("a stored microphone survives a list without ids and is given up when it is gone", async () => {
    localStorage.setItem("voiceAudioInputId", "a");
    // A microphone with an empty id says nothing about which ones exist, so the stored "a" can't
    // be judged missing yet.
    devices = [aDevice("audioinput", ""), aDevice("audiooutput", "s")];
    const { store, unmount } = await mountProvider();
    expect([store.getState().audioInputId, chosen()]).toEqual(["a", "a"]);

    const replug = async (...ids: string[]) => {
      devices = ids.map((id) => aDevice("audioinput", id));
      mediaDevices.dispatchEvent(new Event("devicechange"));
      await act(async () => {});
    };
    await replug("a", "b");
    expect(store.getState().audioInputId).toBe("a");
    // Now the list has ids and "a" isn't among them: the choice is emptied both in the state and
    // in storage.
    await replug("b");
    expect([store.getState().audioInputId, chosen()]).toEqual(["", ""]);
    // Its return doesn't bring the choice back; the reader has to choose again.
    await replug("a", "b");
    expect(store.getState().audioInputId).toBe("");

    // Written without an event, so the store knows nothing of it. Choosing a microphone must then
    // save that key alone, or the stale speaker in the state would overwrite this one.
    localStorage.setItem("voiceAudioOutputId", "chosen in another tab");
    store.getState().setAudioInputId("b");
    expect(chosen()).toBe("b");
    expect(localStorage.getItem("voiceAudioOutputId")).toBe("chosen in another tab");
    unmount();
    await replug("a");
    // After unmounting, the event goes unheard: the two devices of the last list remain, and "b"
    // is kept although only "a" is plugged in.
    expect([store.getState().audioInputDevices.length, chosen()]).toEqual([2, "b"]);
  });

  test("what is chosen in another tab holds here too", async () => {
    const { store, unmount } = await mountProvider();
    // Browsers send "storage" only to the other tabs, so the event is made by hand; the value
    // comes from it, as nothing is written to storage here.
    const choose = (key: string, newValue: string) =>
      act(() => void window.dispatchEvent(new StorageEvent("storage", { key, newValue })));
    choose("voiceAudioInputId", "a");
    choose("voiceUserMutes", '{"3":true}');
    expect(store.getState()).toMatchObject({ audioInputId: "a", userMutes: { 3: true } });
    unmount();
    choose("voiceAudioInputId", "b");
    expect(store.getState().audioInputId).toBe("a");
  });

  test("a list that can't be read leaves everything as it was", async () => {
    localStorage.setItem("voiceAudioInputId", "a");
    // Without `mediaDevices` there is nothing to ask, which must not be taken for an empty list:
    // that would give up the stored choice.
    Object.defineProperty(navigator, "mediaDevices", { value: undefined, configurable: true });
    const { store } = await mountProvider();
    expect(store.getState().audioInputId).toBe("a");
  });
});

test("a view is drawn again only for what it selects", async () => {
  let draws = 0;
  let store: VoiceStore | undefined;
  function Room() {
    store = useVoiceStore();
    // The selector builds a new object each time, so the view stays still only if the members are
    // compared and not the object.
    const { isIn } = useVoice((voice) => ({
      isIn: voice.voiceConnected,
      people: voice.voiceUserIds,
    }));
    draws += 1;
    return <p>{isIn ? "in" : "out"}</p>;
  }
  const { container } = render(
    <VoiceProvider>
      <Room />
    </VoiceProvider>,
  );
  await act(async () => {});
  // Draws from mounting and from the first device list don't count.
  draws = 0;
  act(() => store?.getState().setVoiceSpeakingIds(new Set([1])));
  expect(draws).toBe(0);
  act(() => store?.getState().setVoiceConnected(true));
  expect([draws, container.textContent]).toEqual([1, "in"]);
});

test("outside the provider there is no voice", () => {
  vi.spyOn(console, "error").mockReturnValue();
  const Stray = () => <>{useVoice((voice) => voice.voiceMode)}</>;
  expect(() => render(<Stray />)).toThrow("useVoice must be used within VoiceProvider");
});
