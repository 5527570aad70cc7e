/*
 * Plays push-to-talk through real keyboard events on the page, with a member who has joined
 * channel 5. `aMember` hands the room the page's own settings, so a saved setting reaches it as it
 * would in the client. Each test looks at two sides: the room's state, which changes at once, and
 * what the others are told, which `told` reads after a wait as pauses and resumes of the producer.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { onVoiceSettings, saveVoiceSetting } from "../../voice/settings/voiceSettings";
import { aRoom } from "./aRoom.testing";

afterEach(() => {
  // Saved settings and a stubbed `matchMedia` would otherwise carry over into the next test.
  localStorage.clear();
  vi.unstubAllGlobals();
});

/** In channel 5, with the settings of the page. */
async function aMember() {
  const room = aRoom({ onSettings: onVoiceSettings });
  await room.join(5);
  room.service.sentSince();
  const told = async (): Promise<string[]> => {
    // The others learn of it when they have heard the voice end.
    await room.pass(400);
    // Shortens each event to its verb, so "voice.pauseProducer" becomes "pause". Each call gives
    // only what is new since the last.
    return room.service
      .sentSince("voice.pauseProducer", "voice.resumeProducer")
      .map(({ event }) => event.slice("voice.".length, -"Producer".length));
  };
  return { ...room, controls: room.room.controls, told };
}

const COMMAND = { code: "MetaLeft", key: "Meta", metaKey: true, bubbles: true };

describe("push-to-talk", () => {
  const press = (type: string, code = "KeyV", target: EventTarget = document.body): boolean =>
    target.dispatchEvent(new KeyboardEvent(type, { code, bubbles: true }));

  test("opens the microphone while the key is held, but not for who writes", async () => {
    const { controls, state, told } = await aMember();
    controls.togglePushToTalk();
    expect(await told()).toEqual(["pause"]);
    const field = document.body.appendChild(document.createElement("textarea"));
    // The right key in a text field and a wrong key outside it: neither may open the microphone.
    press("keydown", "KeyV", field);
    press("keydown", "KeyB");
    expect(await told()).toEqual([]);
    press("keydown");
    expect([state().pttActive, await told()]).toEqual([true, ["resume"]]);
    // The release counts even inside the text field. Were it ignored there, the microphone would
    // stay open after the key is up.
    press("keyup", "KeyV", field);
    expect([state().pttActive, await told()]).toEqual([false, ["pause"]]);
  });

  test("goes on through a lost session, where the key is no letter either", async () => {
    const { controls, state, room } = await aMember();
    controls.togglePushToTalk();
    press("keydown");
    // The session goes but the held key is remembered, so the member need not press again when it
    // returns.
    room.recovery.triggerVoiceReconnect("Связь потеряна");
    expect(state()).toMatchObject({ connected: false, pttActive: true });
    press("keyup");
    // Cancelable, since `defaultPrevented` stays false on other events. The key must be caught
    // while not connected, too.
    const key = new KeyboardEvent("keydown", { code: "KeyV", bubbles: true, cancelable: true });
    document.body.dispatchEvent(key);
    expect([state().pttActive, key.defaultPrevented]).toEqual([true, true]);
    press("keyup");
  });

  test("leaves the microphone's button its work while no key is held", async () => {
    const { controls, state, callUi, log, told } = await aMember();
    controls.togglePushToTalk();
    const hud = () => callUi.getState().hud;
    expect(hud()).toMatchObject({ micMuted: true, micWaitsForKey: true });
    log.length = 0;
    controls.toggleMic();
    expect([state().muted, hud()?.micWaitsForKey, log]).toEqual([true, false, ["off"]]);
    await told();
    // The button outranks the key: while he is muted by it, a press and release send nothing.
    press("keydown");
    press("keyup");
    expect(await told(), "he stays muted").toEqual([]);
    controls.toggleMic();
    press("keydown");
    // The log has gained only the button's "on"; the key itself adds no entry.
    expect([state().muted, log, await told()]).toEqual([false, ["off", "on"], ["resume"]]);
    press("keyup");
  });

  test("works beside the switch and the choices that set it", async () => {
    const { controls, state } = await aMember();
    controls.togglePushToTalk();
    const slider = Object.assign(document.createElement("input"), { type: "range" });
    for (const control of [
      slider,
      ...["select", "button"].map((tag) => document.createElement(tag)),
    ]) {
      document.body.append(control);
      const key = { code: "KeyV", bubbles: true, cancelable: true };
      // `dispatchEvent` returns false when the default was prevented, so the key speaks and does
      // not work the control that has the focus.
      expect(control.dispatchEvent(new KeyboardEvent("keydown", key))).toBe(false);
      expect(state().pttActive).toBe(true);
      press("keyup");
    }
  });

  test.each([
    { keys: "V under Command", pttKey: "KeyV", key: "v", held: { metaKey: true }, speaks: false },
    { keys: "V under Control", pttKey: "KeyV", key: "v", held: { ctrlKey: true }, speaks: false },
    { keys: "V under Shift", pttKey: "KeyV", key: "V", held: { shiftKey: true }, speaks: true },
    { keys: "Alt itself", pttKey: "AltLeft", key: "Alt", held: { altKey: true }, speaks: true },
  ])("with $keys begins a turn: $speaks", async ({ pttKey, key, held, speaks }) => {
    const { state } = await aMember();
    saveVoiceSetting("voicePttKey", pttKey);
    saveVoiceSetting("voicePushToTalk", true);
    // With Alt as the chosen key its own `altKey` is set on the event and must not count as a
    // foreign modifier. Command or Control with V is left to the browser, so it is not prevented
    // either.
    const pressed = { code: pttKey, key, ...held, bubbles: true, cancelable: true };
    const event = new KeyboardEvent("keydown", pressed);
    document.body.dispatchEvent(event);
    expect([state().pttActive, event.defaultPrevented]).toEqual([speaks, speaks]);
  });

  test("is left to the microphone's button where there is no key to hold", async () => {
    // Reports a touch device: true for the coarse pointer and false for any other query.
    vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === "(pointer: coarse)" }));
    saveVoiceSetting("voicePushToTalk", true);
    const { state, controls, room, callUi } = await aMember();
    expect(state()).toMatchObject({ connected: true, muted: true });
    controls.toggleMic();
    expect(room.producers.get("microphone")).toMatchObject({ paused: false });
    expect(callUi.getState().hud).toMatchObject({ micMuted: false, pushToTalk: false });
  });

  test("opens nothing when a tablet loses its keyboard, until the button is pressed", async () => {
    saveVoiceSetting("voicePushToTalk", true);
    const { state, room, controls, told, voice } = await aMember();
    vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === "(pointer: coarse)" }));
    // Its dock had a headset, too: the microphone hears of that before anybody else.
    voice.setState({ audioInputDevices: [] });
    // Without a key, push-to-talk no longer holds the microphone shut, so he is muted instead. The
    // others hear of no change, as it was paused before.
    expect([state().muted, await told()]).toEqual([true, []]);
    controls.toggleMic();
    expect(room.producers.get("microphone")).toMatchObject({ paused: false });
  });

  test.each([
    [
      "Command is pressed as well",
      () => void document.body.dispatchEvent(new KeyboardEvent("keydown", COMMAND)),
    ],
    ["the window loses the focus", () => window.dispatchEvent(new Event("blur"))],
    ["another key is chosen", () => saveVoiceSetting("voicePttKey", "KeyB")],
    ["it is switched off", () => saveVoiceSetting("voicePushToTalk", false)],
    ["he leaves", ({ room }: Awaited<ReturnType<typeof aMember>>) => room.leaveChannel()],
  ])("ends when %s", async (_what, happen) => {
    const member = await aMember();
    saveVoiceSetting("voicePushToTalk", true);
    press("keydown");
    expect(member.state().pttActive).toBe(true);
    // Each case ends the turn while the key is still down, so no release helps it.
    happen(member);
    expect(member.state().pttActive).toBe(false);
    // Lifts the key, as the next case uses the same document.
    press("keyup");
  });
});
