/*
 * Checks the room's view against a room built for tests: who is listed, who is on the stage, what
 * fills the window and whom a menu opens for. inRoom joins channel 5 as member 1 and returns
 * helpers that feed gateway events or change the user's own pictures. The tests then read the
 * view's newest state, so the order of the steps matters: most expectations depend on what was
 * shown or chosen before.
 */
import { describe, expect, test } from "vitest";
import type { GuildMember, Id } from "../../core/records";
import { aTrack } from "../../voice/session/aMediaDevice.testing";
import { settled } from "../../core/aClock.testing";
import { participantStatus } from "../../voice/stage/participantEntry";
import { aRoom } from "../room/aRoom.testing";
import { createRoomView, resolveFullscreenTarget } from "./roomView";

/**
 * The membership ids 11 and 12 differ from the user ids 1 and 2, so mixing the two up would show.
 */
const MEMBERS = [
  { id: 11, user: { id: 1, username: "Аня", preferredTag: "[ночь]" }, roles: [] },
  { id: 12, user: { id: 2, username: "Борис" }, roles: [] },
] as GuildMember[];

/** The member 1 in a room with the member 2, and what he sees of it. */
async function inRoom({ hasMicrophone = true } = {}) {
  const room = aRoom();
  if (!hasMicrophone) {
    // Replaced before joining, so that the join itself meets the refusal.
    room.devices.getUserMedia = () =>
      Promise.reject(new DOMException("refused", "NotAllowedError"));
  }
  room.voice.setState({ voiceMembers: MEMBERS });
  const view = createRoomView(room.room);
  await room.join(5);
  // Looks the entry up anew at each call. Keep the result in a variable to compare an older entry
  // with a later one.
  const entry = (id: Id) => view.state.getState().participants.find((one) => one.id === id)!;
  return {
    ...room,
    view,
    entry,
    shown: () => view.state.getState().participants.map(({ id }) => id),
    onStage: () => view.state.getState().selectedStageUserId,
    fullscreen: () => resolveFullscreenTarget(view.state.getState())?.name ?? null,
    show: async (userId: Id, mediaTag: "camera" | "screen", appData = {}) => {
      // The id is made of tag and member, so a camera of member 2 is closed by hide("camera-2").
      const producerId = `${mediaTag}-${userId}`;
      const info = { channelId: 5, producerId, userId, kind: "video" };
      room.gateway.receive("voice.newProducer", { ...info, appData: { mediaTag, ...appData } });
      await settled();
    },
    hide: (producerId: string) => room.gateway.receive("voice.producerClosed", { producerId }),
    /** What publishing a picture of his own leaves behind. */
    showOwn: (changes: { cameraOn?: boolean; screenOn?: boolean }) => {
      // The old tracks go first, and a new one comes only if something is switched on. The state
      // is set last, because its subscribers run at once and should find the stream already
      // changed.
      const { localVideoStream } = room.room.producers;
      for (const track of localVideoStream.getTracks()) localVideoStream.removeTrack(track);
      if (Object.values(changes).includes(true)) localVideoStream.addTrack(aTrack("video"));
      room.room.state.setState(changes);
    },
  };
}

test("shows who is here and who is being called, and of who has left only the others", async () => {
  const { room, gateway, shown, entry } = await inRoom();
  expect(shown()).toEqual([1, 2]);
  expect(entry(1)).toMatchObject({ name: "Аня", initials: "АН", isLocal: true });

  // Member 3 isn't in the member list, so his name falls back to "User 3".
  room.state.setState({
    pendingInvites: new Map([["a", { callId: "a", userId: 3, createdAt: 0 }]]),
  });
  expect(shown()).toEqual([1, 2, 3]);
  expect(entry(3)).toMatchObject({ name: "User 3", isRinging: true });
  // The invite is still pending here; his presence alone ends the ringing.
  gateway.receive("voice.users", { channelId: 5, userIds: [1, 2, 3] });
  expect(entry(3).isRinging).toBe(false);

  room.leaveChannel();
  expect(shown()).toEqual([2, 3]);
});

test("who got no microphone sees on his own tile that nobody hears him", async () => {
  const isOwnMuted = async (hasMicrophone: boolean) => {
    const { entry, room } = await inRoom({ hasMicrophone });
    // Makes sure that a refused microphone didn't keep him out, so the mute mark isn't merely that
    // of a failed join.
    expect(room.state.getState().connected).toBe(true);
    return participantStatus(entry(1), room.state.getState()).isMuted;
  };
  expect(await isOwnMuted(true)).toBe(false);
  expect(await isOwnMuted(false)).toBe(true);
});

test("only the member who changed is drawn anew", async () => {
  const { gateway, entry, view } = await inRoom();
  // Held from before the event, since toBe compares the objects themselves. Memoized tiles rely on
  // an unchanged entry staying the same object.
  const [own, other, all] = [entry(1), entry(2), view.state.getState().participants];
  gateway.receive("voice.state", { channelId: 5, userId: 2, stream: true });
  expect(entry(1)).toBe(own);
  expect(entry(2)).not.toBe(other);
  expect(view.state.getState().participants).not.toBe(all);
});

test("the stage is for cameras, the chosen one first, until somebody shares a screen", async () => {
  const { view, entry, show, showOwn, hide, onStage } = await inRoom();
  expect(onStage()).toBeNull();
  showOwn({ cameraOn: true });
  expect(onStage()).toBe(1);
  await show(2, "camera");
  expect(onStage(), "nobody wants to look at himself").toBe(2);
  // The choice of his own camera has to outlast the other one's end and return; without it, the
  // stage would go to member 2 again.
  view.selectStage(entry(1));
  hide("camera-2");
  await show(2, "camera");
  expect(onStage(), "unless he says so").toBe(1);
  view.selectStage(entry(2));
  expect(onStage()).toBe(2);

  // The screen empties the stage but doesn't erase the choice: member 2 is back as soon as it
  // ends. Only when his camera closes too does the stage pass to member 1.
  await show(2, "screen", { quality: "1440p", fps: 60 });
  expect(onStage()).toBeNull();
  expect(entry(2)).toMatchObject({ isScreenStream: true, screenBadge: "1440p 60 FPS" });
  hide("screen-2");
  expect(onStage()).toBe(2);
  hide("camera-2");
  expect(onStage()).toBe(1);
  view.selectStage(entry(2));
  expect(onStage(), "who shows nothing can't be chosen").toBe(1);
});

test("each of several screens says how well it is shown", async () => {
  const { gateway, entry, show } = await inRoom();
  gateway.receive("voice.users", { channelId: 5, userIds: [1, 2, 3] });
  // Member 3 shares first but is listed second, so badges given out by order of arrival would be
  // swapped.
  await show(3, "screen", { quality: "720p", fps: 15 });
  await show(2, "screen", { quality: "1440p", fps: 60 });
  expect([2, 3].map((id) => entry(id).screenBadge)).toEqual(["1440p 60 FPS", "720p 15 FPS"]);
});

describe("the picture over the whole window", () => {
  test("opens on the user's own screen once a share, and never over another picture", async () => {
    const { view, show, showOwn, entry, fullscreen } = await inRoom();
    showOwn({ screenOn: true });
    expect(fullscreen()).toBe("Аня");
    view.closeFullscreen();
    // The share is still the same one, so a picture that the user closed has to stay closed.
    showOwn({ screenOn: true });
    expect(fullscreen()).toBeNull();
    showOwn({ screenOn: false });

    await show(2, "camera");
    view.openFullscreen(entry(2));
    // A share that starts under another picture leaves that picture alone, and so does its end.
    showOwn({ screenOn: true });
    showOwn({ screenOn: false });
    expect(fullscreen()).toBe("Борис");
    view.closeFullscreen();
    showOwn({ screenOn: true });
    expect(fullscreen()).toBe("Аня");
    showOwn({ screenOn: false });
    expect(fullscreen()).toBeNull();
  });

  test("shows the user's own camera as long as he likes", async () => {
    const { view, showOwn, entry, fullscreen } = await inRoom();
    showOwn({ cameraOn: true });
    view.openFullscreen(entry(1));
    expect(fullscreen()).toBe("Аня");
    // The user's own camera closes the picture at once, with no time passed in between.
    showOwn({ cameraOn: false });
    expect(fullscreen()).toBeNull();
  });

  test("tells the room whose screen it is, and stays when its member goes", async () => {
    const { view, show, entry, state, gateway, fullscreen } = await inRoom();
    await show(2, "screen");
    view.openFullscreen(entry(2));
    expect([...state().screenLayouts]).toEqual([[2, "fullscreen"]]);
    // His entry leaves the room's list, yet the open picture still knows his name.
    gateway.receive("voice.users", { channelId: 5, userIds: [1] });
    expect(fullscreen()).toBe("Борис");
    view.closeFullscreen();
    expect(state().screenLayouts.size).toBe(0);
  });

  test("closes with the room that the user leaves, and not with a line that comes back", async () => {
    const { view, show, entry, fullscreen, gateway, room } = await inRoom();
    await show(2, "screen");
    view.openFullscreen(entry(2));
    // A lost connection alone keeps the picture; leaving the channel is what ends it.
    gateway.disconnect();
    expect(fullscreen()).toBe("Борис");
    room.leaveChannel();
    expect(fullscreen()).toBeNull();
  });

  test("closes when its member has ended it, and not when he shows it again at once", async () => {
    const { view, show, hide, entry, fullscreen, pass } = await inRoom();
    await show(2, "screen");
    view.openFullscreen(entry(2));
    hide("screen-2");
    // The screen returns at 2900, just before the wait of 3000 is over. Another 3000 then pass to
    // prove that the first wait was called off and doesn't close the new picture late. The second
    // end has no return, so there the wait runs out.
    await pass(2900);
    await show(2, "screen");
    await pass(3000);
    expect(fullscreen()).toBe("Борис");
    hide("screen-2");
    await pass(3000);
    expect(fullscreen()).toBeNull();
  });
});

test("another member's menu opens at the pointer; the user has none himself", async () => {
  const { view } = await inRoom();
  // Without cancelable, preventDefault would have no effect and defaultPrevented would stay false
  // in both cases.
  const event = new MouseEvent("contextmenu", { clientX: 100, clientY: 80, cancelable: true });
  // The user's own entry leaves the event untouched, so the browser's menu can still open and the
  // same event can serve for the next call.
  view.openUserMenu(event, { id: 1, isLocal: true }, "voice");
  expect(event.defaultPrevented).toBe(false);
  view.openUserMenu(event, { id: 2, isLocal: false }, "screen");
  expect(event.defaultPrevented).toBe(true);
  expect(view.state.getState().userMenu).toEqual({
    userId: 2,
    preferRole: "screen",
    at: { x: 100, y: 80 },
  });
});
