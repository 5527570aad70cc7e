/*
 * Tests the call view together with its real full view and person cards, on stores the tests
 * change by hand. A helper starts a call, follows it, and returns short ways to change the media
 * state and to read the people and cards as text. Time passes only when a test says so. The last
 * test leaves the helper out and asks participantStatus directly.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import { aClock } from "../../core/aClock.testing";
import { onChatVisibility } from "../../core/dialogs/callHost";
import type { AuthUser, Dialog, Id } from "../../core/records";
import { aStream, aTrack } from "../../voice/session/aMediaDevice.testing";
import type { RemoteProducer } from "../../voice/session/people/remoteMedia";
import { NOTHING_OPEN } from "../../voice/session/ownWishes";
import { newRoomState } from "../../voice/session/roomState";
import type { RoomState } from "../../voice/session/roomState";
import { participantStatus } from "../../voice/stage/participantEntry";
import { aDmCall } from "../aDmCall.testing";
import type { CallSession } from "../callSession";
import { DEFAULT_DM_CALL_STATE } from "../dmCallState";
import type { DmCallStatus } from "../dmCallState";
import { createCallView } from "./callView";
import { createFullView } from "./fullView";
import { createPersonCards } from "./personCards";

/**
 * Three participants, so that with member 1 as the user there are two others to tell apart.
 */
const DIALOG = {
  id: 7,
  isGroup: true,
  participants: [
    { id: 1, username: "Аня" },
    { id: 2, username: "Борис" },
    { id: 3, username: "Вера" },
  ],
} as Dialog;

/** The member 1 in the call of a group of three, and what he sees of it. */
function aView(status: DmCallStatus, fromUserId: Id = 1) {
  const time = aClock();
  const store = aDmCall({
    dialog: DIALOG,
    callState: { ...DEFAULT_DM_CALL_STATE, status, type: "audio", fromUserId, dialogId: 7 },
  });
  // The real initial state, so a test has to name only what it changes.
  const media = createStore(() => newRoomState(""));
  /** What the others publish, by id; it arrives later. */
  const announced = new Map<string, RemoteProducer>();
  // Just the parts of a room these tests need: the user's own video and the producers announced by
  // the others.
  const room = {
    producers: { localVideoStream: aStream() },
    remoteMedia: { producers: announced },
  };
  // Both are real and shared with the view, so a test can see what the view does to them.
  const full = createFullView();
  const cards = createPersonCards(time.clock);
  const view = createCallView({
    store,
    media,
    session: createStore(() => ({ room }) as unknown as CallSession),
    account: createStore(() => ({ user: { id: 1, username: "Аня" } as AuthUser })),
    full,
    cards,
  });
  // Without this the view would stay empty: following fills in the people and then reacts to each
  // change of the stores.
  view.getState().follow();
  // One stream per person, reused by later calls, so that somebody whose picture goes on does not
  // seem to get a new one.
  const pictures = new Map<Id, MediaStream>();
  return {
    time,
    store,
    media,
    full,
    announced,
    view: view.getState,
    people: () => view.getState().people.map((one) => one.name + (one.isRinging ? " rings" : "")),
    cards: () => cards.getState().cards.map(({ person, phase }) => `${person.name} ${phase}`),
    hears: (changes: Partial<RoomState>) => media.setState(changes),
    /** Whose pictures arrive; those of `screens` are screens. */
    sees: (userIds: Id[], screens: Id[] = []) => {
      // Each call states the whole set of pictures: whoever is left out has stopped showing his.
      for (const id of userIds) {
        if (!pictures.has(id)) pictures.set(id, aStream(aTrack("video")));
      }
      media.setState({
        remotePictures: userIds.map((userId) => ({ userId, stream: pictures.get(userId)! })),
        remoteScreenVideoUserIds: screens,
      });
    },
  };
}

test("shows who rings, on either side, until he is in the call or has declined it", () => {
  const placed = aView("outgoing");
  expect(placed.people()).toEqual(["Вы", "Борис rings", "Вера rings"]);
  // Вера moves ahead of Борис, since those present are listed before those who ring.
  placed.hears({ users: [1, 3] });
  expect(placed.people()).toEqual(["Вы", "Вера", "Борис rings"]);
  placed.store.setState({ declinedIds: [2] });
  expect(placed.people()).toEqual(["Вы", "Вера"]);

  expect(aView("incoming", 2).people()).toEqual(["Вы", "Борис rings"]);
  // The call is connected but the room is not joined and has no users yet, so the caller still
  // rings.
  const answered = aView("connected", 2);
  expect(answered.people(), "on the way into the room").toEqual(["Вы", "Борис rings"]);
  answered.hears({ connected: true, users: [1, 3] });
  expect(answered.people()).toEqual(["Вы", "Вера"]);
});

test("a face comes and goes in its own time, and one that comes back stays", () => {
  const { time, cards, hears } = aView("connected");
  hears({ users: [1, 2, 3] });
  // The full time of entering, after which all three have settled.
  time.pass(320);
  expect(cards()).toEqual(["Вы stable", "Борис stable", "Вера stable"]);
  hears({ users: [1, 3] });
  expect(cards()).toEqual(["Вы stable", "Борис leaving", "Вера stable"]);
  // Less than the 460 ms of leaving, so Борис comes back while his card is still there.
  time.pass(300);
  hears({ users: [1, 2, 3] });
  // By now 620 ms have passed since he left. The old leaving timer has fired, but it found his
  // card entering and let it be.
  time.pass(320);
  expect(cards()).toEqual(["Вы stable", "Борис stable", "Вера stable"]);
  hears({ users: [1, 3] });
  // This time nobody interrupts the leaving, and the card is taken away.
  time.pass(460);
  expect(cards()).toEqual(["Вы stable", "Вера stable"]);
});

test("a picture stays on the stage, unless it is the user's own and he did not put it there", () => {
  const { view, hears, sees } = aView("connected");
  // The user's camera is the only picture, so he gets the stage for want of another.
  hears({ users: [1, 2, 3], cameraOn: true });
  expect(view().stageUserId).toBe(1);
  // He did not choose himself, so the first picture from somebody else takes his place.
  sees([2]);
  expect(view().stageUserId).toBe(2);
  sees([2, 3], [3]);
  expect(view().stageUserId, "a screen that comes later waits beside it").toBe(2);
  // Now his own picture is chosen, and the next change of pictures no longer moves it.
  view().selectStage(1);
  sees([2]);
  expect(view().stageUserId).toBe(1);
  // A choice holds only while there is a picture: without the camera the stage goes to Борис.
  hears({ cameraOn: false });
  expect(view().stageUserId).toBe(2);
  view().selectStage(3);
  expect(view().stageUserId, "who shows nothing can't be chosen").toBe(2);
});

test("who changes from his camera to his screen keeps the stage, and the whole window", () => {
  const { view, full, announced, hears, sees } = aView("connected");
  hears({ users: [1, 2, 3] });
  sees([2]);
  sees([2, 3]);
  // The window is expanded at once, before the promise settles, so there is no need to wait for
  // it.
  void full.getState().toggle();
  // The screen is announced before its picture arrives. The map is no store, so the view takes
  // notice only with the next change of media, and this has to come before it.
  announced.set("screen-2", { userId: 2, mediaTag: "screen", appData: {} });
  sees([3]);
  expect(view().stageUserId).toBe(2);
  // Nobody has a picture now, yet 2 still holds the stage; an empty stage would have collapsed the
  // window.
  sees([]);
  expect(full.getState().isExpanded).toBe(true);
  // The awaited screen is here, and it is found on the stage where the camera was.
  sees([2, 3], [2]);
  expect(view().stageUserId).toBe(2);
  // With nothing announced any more, a missing picture means that he has stopped, and 3 takes
  // over.
  announced.clear();
  sees([3]);
  expect(view().stageUserId).toBe(3);
});

test("the voice server learns how large each screen is seen", () => {
  const { view, media, full, hears, sees } = aView("connected");
  hears({ users: [1, 2, 3] });
  // Both show screens; 2 takes the stage, so his is in focus and the other a thumbnail.
  sees([2, 3], [2, 3]);
  expect([...media.getState().screenLayouts]).toEqual([
    [2, "focus"],
    [3, "thumbnail"],
  ]);
  view().selectStage(3);
  // Set directly, so that only the layout is tried and no real fullscreen is asked for.
  full.setState({ isExpanded: true });
  expect([...media.getState().screenLayouts]).toEqual([
    [2, "thumbnail"],
    [3, "fullscreen"],
  ]);
});

test("the messages come back when there is nothing left to make room for", () => {
  const onVisibility = vi.fn<(detail: object) => void>();
  onChatVisibility(onVisibility);
  const announced = () => onVisibility.mock.calls.map(([detail]) => detail);
  const { view, full, hears, sees } = aView("connected");
  hears({ users: [1, 2] });
  sees([2]);
  // Its result is kept to play the call going out of sight later on.
  const leave = view().appear();
  view().toggleChatVisibility();
  full.setState({ isExpanded: true });
  // The last picture goes: the messages return and the window collapses, with just one notice for
  // each change.
  sees([]);
  expect(announced()).toEqual([{ hidden: true }, { hidden: false }]);
  expect(full.getState().isExpanded).toBe(false);

  sees([2]);
  view().toggleChatVisibility();
  // Here the picture is still on; going out of sight is enough to bring the messages back.
  leave();
  expect(announced().at(-1)).toEqual({ hidden: false });
});

test("who is muted is told by the voice server, and else by what is heard", () => {
  const muted = (id: Id, media: Partial<RoomState>) =>
    participantStatus(
      { id, isLocal: id === 1, isRinging: false },
      { ...newRoomState(""), ...media },
    );
  const stream = aStream(aTrack());
  // Muting the output counts as both deafened and muted.
  expect(muted(1, { outputMuted: true })).toEqual({ isMuted: true, isDeafened: true });
  const wishes = { ...NOTHING_OPEN, microphone: true };
  // The wish for a microphone is not enough; it must be on as well.
  expect(muted(1, { wishes, connected: true }).isMuted, "his microphone was refused").toBe(true);
  expect(muted(1, { wishes, connected: true, microphoneOn: true }).isMuted).toBe(false);
  // Without word from the server, somebody with no stream counts as muted.
  expect(muted(2, {}).isMuted).toBe(true);
  expect(muted(2, { remoteStreams: [{ userId: 2, stream }] }).isMuted).toBe(false);
  const voiceStates = new Map([[2, { userId: 2, muted: true, deafened: true }]]);
  // The server's word wins over the stream that can be heard.
  expect(muted(2, { remoteStreams: [{ userId: 2, stream }], voiceStates })).toEqual({
    isMuted: true,
    isDeafened: true,
  });
});
