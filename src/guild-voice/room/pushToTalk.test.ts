import { afterEach, describe, expect, test } from "vitest";
import { onVoiceSettings, saveVoiceSetting } from "../../voice/settings/voiceSettings";
import { aRoom } from "./aRoom.testing";

afterEach(() => localStorage.clear());

/** In channel 5, with the settings of the page. */
async function aMember() {
  const room = aRoom({ onSettings: onVoiceSettings });
  await room.join(5);
  room.service.sentSince();
  const told = (): string[] =>
    room.service
      .sentSince("voice.pauseProducer", "voice.resumeProducer")
      .map(({ event }) => event.slice("voice.".length, -"Producer".length));
  return { ...room, controls: room.room.controls, told };
}

describe("push-to-talk", () => {
  const press = (type: string, code = "KeyV", target: EventTarget = document.body): boolean =>
    target.dispatchEvent(new KeyboardEvent(type, { code, bubbles: true }));

  test("opens the microphone while the key is held, but not for who writes", async () => {
    const { controls, state, told } = await aMember();
    controls.togglePushToTalk();
    expect(told()).toEqual(["pause"]);
    const field = document.body.appendChild(document.createElement("textarea"));
    press("keydown", "KeyV", field);
    press("keydown", "KeyB");
    expect(told()).toEqual([]);
    press("keydown");
    expect([state().pttActive, told()]).toEqual([true, ["resume"]]);
    press("keyup", "KeyV", field);
    expect([state().pttActive, told()]).toEqual([false, ["pause"]]);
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
      expect(control.dispatchEvent(new KeyboardEvent("keydown", key))).toBe(false);
      expect(state().pttActive).toBe(true);
      press("keyup");
    }
  });

  test.each([
    ["the window loses the focus", () => window.dispatchEvent(new Event("blur"))],
    ["another key is chosen", () => saveVoiceSetting("voicePttKey", "KeyB")],
    ["it is switched off", () => saveVoiceSetting("voicePushToTalk", false)],
    ["the session is over", ({ room }: Awaited<ReturnType<typeof aMember>>) => room.cleanup(false)],
  ])("ends when %s", async (_what, happen) => {
    const member = await aMember();
    saveVoiceSetting("voicePushToTalk", true);
    press("keydown");
    expect(member.state().pttActive).toBe(true);
    happen(member);
    expect(member.state().pttActive).toBe(false);
    press("keyup");
  });
});
