/*
 * Drives the whole taskbar panel through the stores it reads: the voice room, the direct call and
 * the record of the running call. `aCall` draws the panel and hands back `publish`, with which a
 * test changes the record as the call goes on. Expectations look at what the user sees and at
 * which operations of the record were called. Time is faked, so polling moves on when a test says
 * so.
 */
import { act, cleanup, fireEvent, screen, waitFor, within } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import type { Channel } from "../../core/records";
import type { CallHud } from "../../voice/CallUiProvider";
import { renderInFrame } from "../renderInFrame.testing";
import { TaskbarCall } from "./TaskbarCall";

const room: Channel = {
  id: 9,
  name: "Голосовой",
  type: "voice",
  position: 1,
  guild: { id: 5, name: "Настолки" },
};

/**
 * The tests vary the id and the label only; an empty label stands for a device without a name.
 */
function aDevice(deviceId: string, label: string): MediaDeviceInfo {
  return { deviceId, label, kind: "audioinput", groupId: "", toJSON: () => ({}) };
}

/** The panel with a running call, whose record is changed as its publishers do it. */
async function aCall(fields: Partial<CallHud> = {}, path?: string) {
  const frame = await renderInFrame(<TaskbarCall />, { path });
  let hud: CallHud = { owner: "guild", title: "Связь есть", guildId: 5, channelId: 9, ...fields };
  const publish = (changes: Partial<CallHud> = {}) =>
    act(() => {
      // Changes pile up over the earlier fields, so a test names only what differs. To take a
      // field away it has to pass undefined.
      hud = { ...hud, ...changes };
      // Clearing and setting share one `act`, so React draws after both and the panel isn't taken
      // down in between. Otherwise an open box or dialog would lose its state with each change.
      frame.callUi.getState().clearHud("guild");
      frame.callUi.getState().setHud(hud);
    });
  publish();
  return { ...frame, publish };
}

beforeEach(() => {
  // The faked clock also moves along with real time, so that waiting helpers such as `waitFor`
  // don't hang.
  vi.useFakeTimers({ shouldAdvanceTime: true });
});

afterEach(() => {
  // Unmounting comes first, while the clock is still faked, so that the panel's timers are cleared
  // on the clock they were started on.
  cleanup();
  vi.useRealTimers();
});

test("a room that is still being joined has a name and no controls", async () => {
  const { voice } = await renderInFrame(<TaskbarCall />);
  expect(screen.queryByRole("region")).toBeNull();
  act(() => voice.getState().setVoiceChannel(room));
  const panel = within(screen.getByRole("region", { name: "Ожидание подключения" }));
  // `getByRole` throws when it finds several, so this also proves that the way back is the only
  // button. It bears the guild's name.
  expect(panel.getByRole("button").textContent).toBe("Настолки");
  // The room is still set in this test; having left is enough to hide the panel.
  act(() => voice.getState().setVoiceLeft(true));
  expect(screen.queryByRole("region")).toBeNull();
});

describe("the way back", () => {
  const goBack = () => fireEvent.click(screen.getByTitle("Вернуться к звонку"));

  test("leads to a ringing call before the room", async () => {
    const { call, path, voice } = await aCall({ subtitle: "Настолки" }, "/dm/123");
    goBack();
    // The address names the guild only. The channel goes to the voice store as the one to focus.
    expect([path().pathname, voice.getState().focusChannelId]).toEqual(["/guilds/5", 9]);
    // The guild call's record is still there, yet the incoming call in dialog 12 now comes first.
    act(() => {
      call.setState({
        callState: { ...call.getState().callState, status: "incoming", dialogId: 12 },
      });
    });
    goBack();
    expect(path().pathname).toBe("/dm/12");
  });

  test("stays on the page where it leads", async () => {
    const { path } = await aCall({ subtitle: "Настолки" }, "/guilds/5?channel=1");
    // The page of guild 5 is already open, so its query must survive; a new navigation to
    // "/guilds/5" would drop it.
    goBack();
    expect(path().search).toBe("?channel=1");
  });
});

describe("quality", () => {
  const title = () => screen.getByRole("button", { name: /^Качество связи/ }).title;
  // One polling period. The async form also lets the promise of the measurement settle inside
  // `act`.
  const tick = () => act(() => vi.advanceTimersByTimeAsync(1200));

  test("is a mean that goes on while the record changes, and ends with the call", async () => {
    const readings = [10, 20, 30, 40, 50, 60, 70];
    const getQualityStats = vi.fn<NonNullable<CallHud["getQualityStats"]>>(async () => ({
      rttMs: readings.shift() ?? null,
      jitterMs: 6,
      packetLossPct: null,
      iceType: "relay",
      iceProtocol: "udp",
    }));
    const { publish } = await aCall({ getQualityStats, voiceServerLabel: "MSK #2" });
    // Both changes keep the call's key. If they restarted the polling, each restart would measure
    // at once and the count would pass seven.
    for (let reading = 1; reading < 7; reading += 1) {
      publish({ pttActive: reading % 2 === 0 });
      publish({ micGain: reading / 10 });
      await tick();
    }
    // One measurement at the start and one for each of the six ticks.
    expect(getQualityStats).toHaveBeenCalledTimes(7);
    // The mean covers the last six readings: 20 to 70 add up to 270, and 270 / 6 = 45. With the
    // first reading of 10 it would be 40.
    expect(title()).toBe("Качество связи · Пинг 45 ms");
    // The readings have run out, so this round gets a null ping, which must neither clear the mean
    // nor pull it down.
    await tick();
    expect(title(), "nothing measured").toBe("Качество связи · Пинг 45 ms");

    fireEvent.click(screen.getByRole("button", { name: /^Качество связи/ }));
    const figures = screen.getAllByRole("definition").map((figure) => figure.textContent);
    // The order is ping, loss, jitter, ICE, server; the null loss shows as a dash.
    expect(figures).toEqual(["45 ms", "—", "6 ms", "ICE relay/udp", "MSK #2"]);

    // Another channel is another call. The title shows exactly 80, so none of the old readings are
    // mixed in. With `getQualityStats` gone, the ping comes from `getQualityMs`.
    publish({ channelId: 10, getQualityStats: undefined, getQualityMs: async () => 80 });
    await tick();
    expect(title()).toBe("Качество связи · Пинг 80 ms");
  });
});

test("the controls follow the record and steer the call", async () => {
  // user-event pauses between its steps, and on a faked clock these pauses end only if it can move
  // the time itself.
  const user = userEvent.setup({ advanceTimers: vi.advanceTimersByTime });
  const operations = {
    onToggleMic: vi.fn<() => void>(),
    onSetMicGain: vi.fn<(value: number | string) => void>(),
    onSetAudioInputId: vi.fn<(id: string) => void>(),
  };
  const { publish } = await aCall({
    ...operations,
    micGain: 1.234,
    audioInputDevices: [aDevice("a", "USB"), aDevice("b", "")],
  });
  await user.click(screen.getByRole("button", { name: "Выключить микрофон" }));
  expect(operations.onToggleMic).toHaveBeenCalledTimes(1);
  // The press alone only called the operation; the button turns once the record says muted.
  publish({ micMuted: true });
  expect(screen.getByRole("button", { name: "Включить микрофон" })).toBeDefined();
  // The record has no `onEnd`, so there is nothing to offer.
  expect(screen.queryByRole("button", { name: "Отключиться" })).toBeNull();

  await user.click(screen.getByRole("button", { name: "Настройки микрофона" }));
  const level = screen.getByRole("slider", { name: "Громкость" });
  expect(screen.getByText("123%")).toBeDefined();
  fireEvent.change(level, { target: { value: "0.5" } });
  // The slider's text "0.5" must arrive as a number.
  expect(operations.onSetMicGain).toHaveBeenCalledWith(0.5);
  const device = screen.getByRole("combobox", { name: "Устройство" });
  // The default choice comes first, and the unnamed second device is called by its place in the
  // list.
  expect([...device.children].map((option) => option.textContent)).toEqual([
    "По умолчанию",
    "USB",
    "Микрофон 2",
  ]);
  await user.selectOptions(device, "b");
  expect(operations.onSetAudioInputId).toHaveBeenCalledWith("b");

  // By keyboard too, one box is open at a time.
  screen.getByRole("button", { name: "Настройки звука" }).focus();
  await user.keyboard("{Enter}");
  // The speaker has no devices and so no combobox of its own; any found here would belong to the
  // microphone's box still being open.
  expect(screen.queryByRole("combobox")).toBeNull();
  expect(screen.getByText("Нет устройств.")).toBeDefined();
});

test("the settings show what the call offers, ask for fresh devices once, and end with it", async () => {
  const onRefreshDevices = vi.fn<() => void>();
  // Noise suppression can be switched but push-to-talk can't, so only the first toggle is
  // expected.
  const { publish, callUi } = await aCall({ onRefreshDevices, onToggleNoise() {} });
  fireEvent.click(screen.getByRole("button", { name: "Настройки звонка" }));
  const dialog = within(screen.getByRole("dialog", { name: "Настройки звонка" }));
  expect(dialog.getByText("Устройства не найдены.")).toBeDefined();
  expect(dialog.getByRole("button", { name: /^Шумоподавление/ }).textContent).toBe("Выключено");
  expect(dialog.queryByText("Push-to-talk")).toBeNull();

  publish({
    noiseSuppression: true,
    noiseSuppressionRequestedMode: "sonveil",
    noiseSuppressionEffectiveMode: "basic",
    noiseSuppressionDegraded: true,
    noiseSuppressionDegradedReason: "engine-unavailable",
    audioInputDevices: [aDevice("a", "USB")],
    pushToTalk: true,
    pttKey: "",
    onTogglePtt() {},
  });
  expect(dialog.getByText("Sonveil: Недоступен.")).toBeDefined();
  expect(dialog.getByText("Вкл (V)")).toBeDefined();
  // Still one, although the record has been cleared and set again since: the call's key is the
  // same.
  expect(onRefreshDevices).toHaveBeenCalledTimes(1);

  // The dialog is never closed by hand here; it has to go with the controls that hold it.
  act(() => callUi.getState().clearHud());
  await waitFor(() => expect(screen.queryByRole("dialog")).toBeNull());
});
