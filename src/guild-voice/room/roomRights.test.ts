/*
 * Sends a joined room the rights and member states of the service and checks what they change. A
 * right that is withdrawn closes what it covered, while the microphone is not opened again on the
 * member's behalf. Events for another channel or server must leave the room as it was.
 */
import { expect, test, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aRoom } from "./aRoom.testing";
import { openByPress } from "../../voice/session/ownWishes";
import { aTrack } from "../../voice/session/aMediaDevice.testing";
import type { OwnProducer } from "../../voice/session/sending/producers";

/**
 * Closing stops the track, so the track's readyState shows whether the room has closed the
 * producer.
 */
const aProducer = (id: string): OwnProducer => {
  const track = aTrack("video");
  return { id, track, close: () => track.stop() } as unknown as OwnProducer;
};

async function publishing() {
  const room = aRoom();
  await room.join(5);
  const { producers, state } = room.room;
  openByPress(state, "camera");
  openByPress(state, "screen");
  producers.put("camera", aProducer("camera"));
  producers.put("screen", aProducer("screen"));
  producers.put("screenAudio", aProducer("sound"));
  room.service.sentSince();
  // The rights are spread after the channel, so a test can address another channel by naming its
  // own channelId.
  const tell = async (rights: object): Promise<void> => {
    room.gateway.receive("voice.permissions", { channelId: 5, ...rights });
    await settled();
  };
  const preview = () => producers.localVideoStream.getTracks();
  return { ...room, producers, tell, preview };
}

test("a right that is taken ends what it allowed, and nothing else", async () => {
  const { state, service, producers, tell, preview, runningCaptures } = await publishing();
  await tell({ channelId: 6, voicePermissions: { connect: false } });
  expect(state().connected).toBe(true);

  // The right to stream covers the screen and its sound, so two producers are closed at the
  // service. The camera has to stay live in the same preview stream.
  await tell({ voicePermissions: { stream: false } });
  expect(state()).toMatchObject({ cameraOn: true, screenOn: false });
  expect(preview()).toEqual([producers.get("camera")!.track]);
  expect(preview()[0]!.readyState).toBe("live");
  const closed = service.sentSince("voice.closeProducer").map(({ payload }) => payload.producerId);
  expect(closed).toEqual(["screen", "sound"]);

  // A value that is not a boolean takes nothing away: speak is ignored here and he stays unmuted,
  // while video ends the camera.
  await tell({ voicePermissions: { video: false, speak: "нет" } });
  expect(state()).toMatchObject({ cameraOn: false, muted: false });
  expect(preview()).toEqual([]);

  await tell({ voicePermissions: { speak: false }, muted: true });
  expect(state()).toMatchObject({
    muted: true,
    serverMuted: true,
    error: "Вы замьючены и не можете говорить.",
  });
  await tell({});
  expect(state().muted, "the member opens it himself").toBe(true);

  await tell({ voicePermissions: { connect: false } });
  expect(state()).toMatchObject({
    connected: false,
    error: "Нет прав для подключения к голосовому каналу.",
  });
  expect(runningCaptures()).toBe(0);
  expect(service.rooms()).toEqual([]);
});

test("who got no microphone is not asked for it at every change in the server", async () => {
  const { service, join, gateway, state, devices } = aRoom();
  service.answers["voice.refreshPermissions"] = () => ({
    voicePermissions: { speak: true },
    deafened: true,
  });
  const open = vi.spyOn(devices, "getUserMedia").mockRejectedValue(new Error("busy"));
  await join(5);
  // Clears the calls of the join but keeps the rejection, so the last check counts later requests
  // alone.
  open.mockClear();
  // Server 8 is not the one this room belongs to, so nothing is refreshed. The next event names no
  // server and counts for this one too.
  gateway.receive("guild.sync", { guildId: 8 });
  await settled();
  expect(service.sentSince("voice.refreshPermissions")).toEqual([]);
  gateway.receive("guild.sync");
  await settled();
  expect(service.sentSince("voice.refreshPermissions")).toHaveLength(1);
  expect(state().serverDeafened).toBe(true);
  gateway.receive("voice.permissions", { channelId: "5" });
  await settled();
  expect(open).not.toHaveBeenCalled();
});

test("whom the user does not want to hear is silent until he wants it", async () => {
  const { room, voice } = aRoom();
  const element = { volume: 1, play: async () => {} } as unknown as HTMLAudioElement;
  room.output.registerAudioElement(2, element);
  voice.getState().toggleUserMute(2);
  expect([element.volume, voice.getState().userMutes]).toEqual([0, { 2: true }]);
  voice.getState().toggleUserMute(2);
  expect(element.volume).toBe(1);
});

test("members are known as the service tells them", async () => {
  const { room, gateway, join, state, voice } = aRoom();
  await join(5);
  // The id "3" becomes the number 3, while "x" and null are dropped without spoiling the rest of
  // the list.
  gateway.receive("voice.states", {
    channelId: 5,
    states: [{ userId: 2, muted: true }, { userId: "3", video: true }, { userId: "x" }, null],
  });
  gateway.receive("voice.state", { channelId: 6, userId: 2, muted: false });
  expect([...state().voiceStates.keys()]).toEqual([2, 3]);
  expect(state().voiceStates.get(2)).toMatchObject({ muted: true });
  // A single state replaces the whole record, so the earlier muted is gone. The list of users that
  // follows lacks 3, and his state goes with him.
  gateway.receive("voice.state", { channelId: 5, userId: 2, stream: true });
  gateway.receive("voice.users", { channelId: 5, userIds: [1, 2] });
  expect([...state().voiceStates]).toEqual([[2, { channelId: 5, userId: 2, stream: true }]]);
  expect(voice.getState().voiceUserIds).toEqual([1, 2]);
  room.state.setState({ speakingIds: new Set([2]) });
  expect(voice.getState().voiceSpeakingIds).toEqual(new Set([2]));
});
