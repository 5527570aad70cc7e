/*
 * Checks invitations from both sides. The first group calls others from a joined room with a fake
 * service behind it and watches the pending invitations; the second feeds events to
 * `incomingInvites` and compares the answers sent, the state and the pages opened. Time passes by
 * hand in both, so the limits can be reached without waiting.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { aGateway } from "../../core/gateway/aGateway.testing";
import type { GuildMember } from "../../core/records";
import { createVoiceStore } from "../../voice/voiceStore";
import { aClock, settled } from "../../core/aClock.testing";
import { aRoom, aVoiceChannel } from "../room/aRoom.testing";
import { incomingInvites } from "./incomingInvites";
import { pendingVoiceJoin } from "../pendingVoiceJoin";
import { inviteCandidates, roomInvites } from "./roomInvites";

beforeEach(() => {
  // An accepted invitation leaves a pending join behind, which the next test must not find.
  sessionStorage.clear();
});

describe("calling somebody into the room", () => {
  // The room is joined on channel 5 before the service learns its answers: user 9 is refused, and
  // anybody else gets a call named after his id, such as "call-3".
  async function inRoom() {
    const room = aRoom();
    const invites = roomInvites(room.room);
    await room.join(5);
    room.service.answers["voice.invite"] = ({ userId }) =>
      userId === 9 ? { error: "Не участник сервера." } : { callId: `call-${String(userId)}` };
    return { ...room, invites, called: () => [...room.state().pendingInvites.keys()] };
  }

  test("rings until he comes, declines or lets it ring", async () => {
    const { invites, gateway, called, pick, pass } = await inRoom();
    // One after the other, because a second invitation is dropped while the first is being sent.
    for (const userId of [3, 4, 5]) await invites.sendInvite(userId);
    expect(called()).toEqual(["call-3", "call-4", "call-5"]);
    gateway.receive("voice.invite.reject", { callId: "call-4" });
    // Member 3 is now in the room, so his call is over; 4 has just declined, which leaves 5.
    gateway.receive("voice.users", { channelId: 5, userIds: [1, 3] });
    expect(called()).toEqual(["call-5"]);
    // More than the 50 seconds of the limit, with no word from the service.
    await pass(60_000);
    expect(called(), "a line that was away has not heard the end").toEqual([]);
    await invites.sendInvite(5);
    pick(6);
    await settled();
    expect(called(), "in another room nobody waits for them").toEqual([]);
  });

  test("one at a time, and a refusal is shown until the next one", async () => {
    const { invites, called } = await inRoom();
    // Both start in the same turn. The one to 9 is under way when the one to 3 is asked for, so 3
    // isn't called at all, and the refusal of 9 remains to be shown.
    await Promise.all([invites.sendInvite(9), invites.sendInvite(3)]);
    expect(invites.state.getState()).toMatchObject({
      inviteBusyId: null,
      inviteError: "Не участник сервера.",
    });
    expect(called()).toEqual([]);
    await invites.sendInvite(3);
    expect(invites.state.getState().inviteError).toBeNull();
  });

  test("is offered for members outside the room, by part of the name in any case", () => {
    // The ids follow the order of the names: Аня is 1, the user himself, and Борис is 2, who is in
    // the room. That leaves 3 and 4 for an empty query.
    const members = ["Аня", "Борис", "Вера", "ВЕРОНИКА"].map((username, index) => ({
      user: { id: index + 1, username },
    })) as GuildMember[];
    const found = (query: string) =>
      inviteCandidates(members, { users: [2], ownId: 1, query }).map(({ id }) => id);
    expect(found("")).toEqual([3, 4]);
    // The space in front is ignored, and the small letters find "ВЕРОНИКА" as well as "Вера".
    expect(found(" вер")).toEqual([3, 4]);
    expect(found("ника")).toEqual([4]);
  });
});

describe("being called", () => {
  // The channel id is text here and a number in the expected answers, so the conversion is tested
  // along the way.
  const OFFER = { callId: "c", channelId: "6", guildId: 7, guildName: "Сад", channelName: "Кухня" };

  // A user whose line is up and who follows invitations from the start. Pages that would be opened
  // are collected as addresses.
  function aUser() {
    const { gateway, receive, connect, sent, listenerCount } = aGateway();
    connect();
    const voice = createVoiceStore();
    const { clock, pass, sleep } = aClock();
    const invites = incomingInvites({ gateway, voice, clock });
    const opened: string[] = [];
    const end = invites.follow((address) => opened.push(address));
    return {
      ...invites,
      voice,
      opened,
      end,
      listenerCount,
      receive,
      pass,
      sleep,
      call: (changes = {}) => receive("voice.invite", { ...OFFER, ...changes }),
      // Takes the sent events out as it reads them, so each check sees what has gone out since the
      // one before.
      answers: () => sent.splice(0).map(([event, payload]) => [event, (payload as object) ?? {}]),
    };
  }
  const accepted = ["voice.invite.accept", { callId: "c", channelId: 6 }];
  const busy = (callId = "c", channelId = 6) => [
    "voice.invite.reject",
    { callId, channelId, reason: "busy" },
  ];

  test("rings, unless the user is in a room: there the answer goes out by itself", () => {
    const { call, voice, state, answers, receive } = aUser();
    voice.setState({ voiceChannel: aVoiceChannel(6) });
    call();
    expect(answers()).toEqual([accepted]);
    voice.setState({ voiceChannel: aVoiceChannel(5) });
    call();
    expect(answers()).toEqual([busy()]);
    expect(state.getState().invite).toBeNull();

    // Channel 5 is still in the store, but the failed room doesn't count, so the call rings and no
    // answer is sent.
    voice.setState({ voiceFailed: true });
    call();
    expect(answers(), "a room that did not take him in is none").toEqual([]);
    // Ends the ringing; otherwise the next call, which has the same id, would pass for a
    // repetition.
    receive("voice.invite.timeout", { callId: "c" });
    voice.setState({ voiceFailed: false, voiceLeft: true });
    call();
    expect(answers(), "a room that he has left is none").toEqual([]);
    expect(state.getState().invite).toMatchObject({ callId: "c", guildName: "Сад" });
    call();
    expect(answers(), "told twice, it rings on").toEqual([]);
    // Channel 5 is the one he has left, so it is the ringing call "c" that makes him busy.
    call({ callId: "d", channelId: 5 });
    expect(answers()).toEqual([busy("d", 5)]);
  });

  test("leads into the channel when accepted, as if he had picked it himself", () => {
    const { call, acceptInvite, state, answers, opened, receive } = aUser();
    call();
    // The end of some other call must not stop this one.
    receive("voice.invite.timeout", { callId: "another" });
    acceptInvite();
    // The second press finds no invitation, hence the single answer below.
    acceptInvite();
    expect(answers()).toEqual([accepted]);
    expect(opened).toEqual(["/guilds/7?channel=6"]);
    expect(pendingVoiceJoin.read()).toMatchObject({ guildId: 7, channelId: 6 });
    expect(state.getState().invite).toBeNull();
  });

  test("ends when the other side gives up, heard or not", () => {
    const { call, state, receive, end, listenerCount, pass, sleep } = aUser();
    call();
    receive("voice.invite.timeout", { callId: "c" });
    expect(state.getState().invite).toBeNull();
    call();
    // No event comes this time: 60 seconds are past the limit of 50, and the timer ends the call.
    pass(60_000);
    expect(state.getState().invite).toBeNull();
    call();
    // Two hours of sleep, then one second awake. The limit is held against real time, so that
    // second is enough to end the call, though the timer has not run for 50 seconds.
    sleep(7_200_000);
    pass(1000);
    expect(state.getState().invite, "a machine that slept rings no more").toBeNull();
    end();
    // Shows that `end` has taken all the listeners off the gateway.
    expect(listenerCount()).toBe(0);
  });

  test("is asked by the desktop shell, and by the page when the shell can't", async () => {
    const shell = {
      showCallPrompt: vi.fn<(request: object) => Promise<void>>().mockResolvedValue(),
      hideCallPrompt: vi.fn<() => Promise<void>>().mockResolvedValue(),
      onCallAction: vi.fn<(act: (action: object) => void) => void>(),
    };
    // Has to be in place before `aUser`, because `follow` signs up for the shell's actions as soon
    // as it is called.
    vi.stubGlobal("velmoraDesktop", shell);
    const { call, state, answers, receive } = aUser();
    // The function that `follow` gave to the shell. Calling it plays a press in the shell's
    // window.
    const act = shell.onCallAction.mock.calls[0]![0];
    call();
    expect(shell.showCallPrompt.mock.calls[0]![0]).toMatchObject({
      name: "Сад",
      subtitle: "#Кухня",
    });
    expect(state.getState().desktopInviteCallId).toBe("c");
    // Neither of these two counts: the first comes from another kind of call, the second names a
    // call that isn't ringing.
    act({ source: "dm-call", action: "reject" });
    act({ source: "guild-voice-invite", action: "reject", callId: "older" });
    expect(answers()).toEqual([]);
    act({ source: "guild-voice-invite", action: "reject", callId: "c" });
    expect(answers()).toEqual([
      ["voice.invite.reject", { callId: "c", channelId: 6, reason: "rejected" }],
    ]);
    expect(shell.hideCallPrompt, "it has been answered").not.toHaveBeenCalled();

    call();
    // Here the user hasn't answered, so the prompt is still up and has to be taken down.
    receive("voice.invite.timeout", { callId: "c" });
    expect(shell.hideCallPrompt).toHaveBeenCalledOnce();

    shell.showCallPrompt.mockRejectedValue(new Error("no window"));
    call();
    // Lets the refused promise reach its handler. The invitation goes on ringing and only the mark
    // of the shell is gone, which hands the question to the page.
    await settled();
    expect(state.getState()).toMatchObject({ invite: { callId: "c" }, desktopInviteCallId: null });
  });
});
