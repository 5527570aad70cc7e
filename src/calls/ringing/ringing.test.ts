import { expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { readCallLog } from "../../core/dialogs/callLog";
import type { CallPromptAction, CallPromptRequest, DesktopShell } from "../../core/desktopShell";
import type { AuthUser } from "../../core/records";
import { aCall } from "../aCall.testing";

/** A desktop shell that shows the prompt, unless it fails to. */
function inShell(isBroken = false) {
  // Does nothing until the call registers its callback; the returned act looks this variable up at
  // each press and so reaches the registered one.
  let act = (_action: CallPromptAction): void => {};
  const prompts: CallPromptRequest[] = [];
  const shell: DesktopShell = {
    async showCallPrompt(request) {
      if (isBroken) throw new Error("no window");
      prompts.push(request);
    },
    async hideCallPrompt() {
      // Taking the prompt out again makes an empty list mean that no window is left open.
      prompts.pop();
    },
    onCallAction(callback) {
      act = callback;
      return () => {};
    },
  };
  // The shell has to be there before aCall, because the call registers for its actions when it
  // starts to follow the prompt.
  vi.stubGlobal("velmoraDesktop", shell);
  return { prompts, act: (action: CallPromptAction) => act(action) };
}

test("the desktop shell asks in place of the page, and is answered in its window", async () => {
  const { prompts, act } = inShell();
  const { invited, store, tones, status, now } = aCall();
  invited(5, { callType: "video" });
  // The dialog isn't loaded yet, so the page rings until the shell can show a name.
  expect(tones).toEqual(["incoming"]);
  await settled(10);
  expect(prompts).toMatchObject([{ name: "№2", subtitle: "Видеозвонок", dialogId: 5 }]);
  expect([tones, now().desktopCallPromptKey]).toEqual([[], "theirs"]);
  // Neither of these two may answer: the first has another source, the second another call's id.
  act({ source: "guild-voice-invite", action: "accept" });
  act({ source: "dm-call", action: "accept", callId: "another" });
  expect(status()).toBe("incoming");
  act({ source: "dm-call", action: "accept", callId: "theirs", dialogId: 5 });
  expect(status()).toBe("connected");
  await settled(10);
  expect([prompts, now().desktopCallPromptKey]).toEqual([[], null]);
  store.getState().endCall();
  invited(5, { callId: "the next" });
  // Nothing is awaited after the invitation, so this also shows that the prompt is asked for at
  // once.
  expect(prompts, "the dialog is known by now").toMatchObject([{ name: "№2" }]);
});

test("the page rings where the shell can't ask", async () => {
  inShell(true);
  const { invited, tones, now } = aCall();
  invited(5);
  await settled(10);
  // The failed window has given the key back, and with it the ringing.
  expect([tones, now().desktopCallPromptKey]).toEqual([["incoming"], null]);
});

test("the tone of an own call ends after half a minute, and nothing sounds in do-not-disturb", async () => {
  const { store, tones, pass, dependencies, invited } = aCall();
  void store.getState().startOutgoingCall("audio", 5);
  // The two steps end at 29 and 31 seconds, on either side of the limit.
  await pass(29_000);
  expect(tones).toEqual(["outgoing"]);
  await pass(2000);
  expect(tones).toEqual([]);
  store.getState().endCall();
  const session = dependencies.session as unknown as { setState: (now: object) => void };
  // The status is set before the invitation, so no tone may start at all.
  session.setState({ user: { id: 1, status: "dnd" } as AuthUser });
  invited(5);
  expect(tones).toEqual([]);
});

test("a machine that slept while it was called doesn't ring on hours later", async () => {
  const { invited, clock, sleep, pass, status, tones } = aCall();
  const calledAt = clock.now();
  invited(5);
  await pass(5000);
  // Two hours go by in which no timer of the page runs.
  sleep(7_200_000);
  await pass(1000);
  expect([status(), tones]).toEqual(["idle", []]);
  const [missed] = readCallLog(5, 1);
  expect(missed?.type).toBe("missed");
  // The log must give a time close to the call itself; the time of waking would be over 7,200,000
  // ms later.
  expect(Number(missed?.endedAt) - calledAt, "and not only now").toBeLessThan(120_000);
});
