/*
 * Checks where the way back to a call leads: to the dialog of a call that is not idle, else to the
 * guild of the voice room, else nowhere. Each test hands resolveReturnToCall plain state objects
 * built from the idle defaults below, so no store or page is needed.
 */
import { expect, it } from "vitest";
import { DEFAULT_DM_CALL_STATE } from "../../calls/dmCallState";
import type { Channel } from "../../core/records";
import { resolveReturnToCall } from "./callPlace";

const noCall = DEFAULT_DM_CALL_STATE;
const noVoice = { voiceChannel: null, voiceConnected: false, voiceLeft: false, voiceFailed: false };

/**
 * The given fields are spread last and replace the defaults, so a test names only what differs.
 */
function aRoom(channel: Partial<Channel> = {}) {
  const voiceChannel: Channel = { id: 9, name: "Эфир", type: "voice", position: 0, guildId: 5 };
  return { ...noVoice, voiceChannel: { ...voiceChannel, ...channel }, voiceConnected: true };
}

it("leads to a call before a voice room, also while it rings", () => {
  // With a room connected as well, the dialog still wins, because callPlace looks at the call's
  // status first.
  const ringing = { ...noCall, status: "incoming", dialogId: 7 } as const;
  expect(resolveReturnToCall(ringing, aRoom())).toMatchObject({
    label: "Вернуться к звонку",
    path: "/dm/7",
    focusChannelId: null,
  });
  expect(resolveReturnToCall(ringing, noVoice, "Поход")).toMatchObject({ sublabel: "Поход" });
});

it("leads to the room's channel, whichever record names its guild", () => {
  expect(resolveReturnToCall(noCall, aRoom())).toEqual({
    label: "Эфир",
    sublabel: "Вернуться к комнате",
    path: "/guilds/5",
    focusChannelId: 9,
  });
  // A null guildId falls through to guild.guildId, and an empty name to the general label.
  const elsewhere = aRoom({ name: "", guildId: null, guild: { guildId: 6 } });
  expect(resolveReturnToCall(noCall, elsewhere)).toMatchObject({
    label: "Голосовой канал",
    path: "/guilds/6",
  });
});

it("offers nothing without a call or a room, or after leaving", () => {
  expect(resolveReturnToCall(noCall, noVoice)).toBeNull();
  const left = { ...aRoom(), voiceConnected: false, voiceLeft: true };
  expect(resolveReturnToCall(noCall, left)).toBeNull();
  // Not connected is not enough to lose the room; voiceLeft makes the difference here.
  expect(resolveReturnToCall(noCall, { ...left, voiceLeft: false })).not.toBeNull();
});
