/*
 * Checks which channel the page opens and what that does to the voice room, for every way a
 * channel can be asked for: a pick, a link, a wish from another page, a main channel. Each test
 * builds its own page with aPage, acts through the stores, and compares the four values of state.
 * The last of them grows with each request to join, so an unchanged number proves that nothing was
 * joined. Most steps need no wait, as the page answers store changes at once.
 */
import { describe, expect, test, vi } from "vitest";
import { pendingVoiceJoin } from "../../guild-voice/pendingVoiceJoin";
import { onForceDmCallClose } from "../../voice/forceDmCallClose";
import {
  aGuildPage,
  answersAbout,
  aTextChannel as text,
  aVoiceChannel as voiceChannel,
  settled,
} from "./aGuildPage.testing";

/** A guild with a text channel 5 and the voice channels 6 and 7. */
async function aPage({ mainChannelId = 5 } = {}) {
  const page = aGuildPage(
    answersAbout(1, {
      guild: { mainChannelId },
      channels: [text(5), voiceChannel(6), voiceChannel(7)],
      members: [{ id: 20, user: { id: 2, username: "Борис" }, roles: [] }],
    }),
  );
  const opened = vi.fn<() => void>();
  return {
    ...page,
    opened,
    // Takes the record from the loaded list, so the guild has to be open and hold the channel.
    select: (id: number) =>
      page.selectChannel(page.guild().channels.find((channel) => channel.id === id)!),
    link: (channelId: number) => page.followLink({ channelId, onOver: opened }),
    /** The room has joined the channel it was given, which may be another guild's. */
    talkIn(channelId: number, guildId = 1) {
      // Writes the outcome of a join straight into the store, without asking for one, so the join
      // count stays as it was.
      page.voice.setState({
        voiceChannel: voiceChannel(channelId, { guildId }),
        voiceConnected: true,
        voiceLeft: false,
      });
    },
    /** What is open, what the room is for, whether it shows, and how often it was asked to join. */
    state() {
      const { voiceChannel: room, voiceMode, joinToken } = page.voice.getState();
      return [page.guild().activeChannel?.id, room?.id, voiceMode, joinToken];
    },
  };
}

test("what a notice or the room leads to is not covered by the guild's settings", async () => {
  const page = await aPage();
  const { settings } = page.stores;
  await page.open(1);
  settings.getState().open();
  // Channel 9 is not in the list, so the link merely waits and the settings stay. Channel 5 is
  // there, and opening it closes them.
  page.link(9);
  expect(settings.getState().isOpen, "a channel that isn't there").toBe(true);
  page.link(5);
  expect(settings.getState()).toMatchObject({ isOpen: false, wasOpened: true });
  settings.getState().open();
  page.voice.setState({ focusChannelId: 6 });
  expect(settings.getState().isOpen).toBe(false);
});

describe("a voice channel that the user picks", () => {
  test("is joined and shown; a text channel hides the room, and the way back joins nothing", async () => {
    const page = await aPage();
    await page.open(1);
    page.select(6);
    expect(page.state()).toEqual([6, 6, "full", 1]);
    // The served channel has no guild record of its own. It is added on the way into the room,
    // which can outlive the page.
    expect(page.voice.getState()).toMatchObject({
      voiceChannel: { guildId: 1, guild: { name: "Полуночники" } },
      voiceMembers: [{ id: 20 }],
    });
    page.talkIn(6);
    page.select(5);
    expect(page.state()).toEqual([5, 6, "hidden", 1]);
    // The room is connected to 6 already, so this pick only shows it again and the count stays at
    // 1.
    page.select(6);
    expect(page.state()).toEqual([6, 6, "full", 1]);
  });

  test("takes the room from another channel", async () => {
    const page = await aPage();
    page.talkIn(60, 2);
    await page.open(1);
    expect(page.state()).toEqual([5, 60, "hidden", 0]);
    page.select(6);
    expect(page.state()).toEqual([6, 6, "full", 1]);
  });

  test("is joined again after the user has left it", async () => {
    const page = await aPage();
    await page.open(1);
    page.talkIn(6);
    page.select(6);
    // Leaving keeps the channel in the room, so only voiceLeft tells the next pick that it must
    // join anew.
    page.voice.setState({ voiceConnected: false, voiceLeft: true });
    expect(page.state()).toEqual([6, 6, "full", 0]);
    page.select(6);
    expect(page.state()).toEqual([6, 6, "full", 1]);
  });

  test("is joined again after that has failed for good", async () => {
    const page = await aPage();
    await page.open(1);
    page.select(6);
    page.select(6);
    expect(page.state(), "it is on its way").toEqual([6, 6, "full", 1]);
    // Until now the join counted as under way, which is why the second pick asked for nothing. A
    // failure ends that state, and the third pick raises the count to 2.
    page.voice.setState({ voiceFailed: true });
    page.select(6);
    expect(page.state()).toEqual([6, 6, "full", 2]);
  });

  test.each([
    ["on the way from one talk to the next", {}],
    ["after he had left its room", { voiceChannel: voiceChannel(6), voiceLeft: true }],
  ])("%s ends a call first, and is joined when the call is over", async (_when, room) => {
    const page = await aPage();
    const ask = vi.fn<(detail: object) => void>();
    onForceDmCallClose(ask);
    await page.open(1);
    page.voice.setState(room);
    page.callUi.getState().setHud({ owner: "dm" });
    page.select(6);
    expect(ask.mock.calls[0]?.[0]).toEqual({ source: "guild", channelId: 6 });
    // The room has its channel already, but the join waits: the count stays 0 until the call's HUD
    // is cleared, then becomes 1.
    expect(page.state()).toEqual([6, 6, "full", 0]);
    page.callUi.getState().clearHud("dm");
    expect(page.state()).toEqual([6, 6, "full", 1]);
  });

  test("is forgotten when a text channel is picked before the call is over", async () => {
    const page = await aPage();
    await page.open(1);
    page.voice.setState({ voiceChannel: voiceChannel(6), voiceLeft: true });
    page.callUi.getState().setHud({ owner: "dm" });
    page.select(6);
    // Opening any channel drops the join that waits for the call. The room still names 6, yet the
    // end of the call finds nothing to join.
    page.select(5);
    page.callUi.getState().clearHud("dm");
    expect(page.state()).toEqual([5, 6, "hidden", 0]);
  });

  test("on another page is joined as soon as the guild has loaded, whatever room is on", async () => {
    const page = await aPage();
    page.talkIn(60, 2);
    // A pick 110 seconds old still counts, while the one of 121 seconds further down is dropped.
    // It counts as the user's own choice, so it may take the room from channel 60.
    pendingVoiceJoin.write({ guildId: 1, channelId: 7, ts: Date.now() - 110_000 });
    await page.open(1);
    expect(page.state()).toEqual([7, 7, "full", 1]);
    expect(pendingVoiceJoin.read()).toBeNull();
  });

  test("on another page opens no microphone when its guild could not be loaded for long", async () => {
    const page = await aPage();
    pendingVoiceJoin.write({ guildId: 1, channelId: 7, ts: Date.now() });
    page.link(7);
    page.openGuild(1);
    // The clock jumps only after openGuild has taken the pick, which was fresh then. Its age is
    // looked at again once the guild has loaded, and by then it is an hour old. The link still
    // opens 7, but with the reason "address" instead of "choice".
    vi.spyOn(Date, "now").mockReturnValue(Date.now() + 3_600_000);
    await settled();
    expect(page.state()).toEqual([7, 7, "full", 1]);
    expect(page.voice.getState().joinReason).toBe("address");
    vi.restoreAllMocks();
  });

  test("by accepting an invitation is joined, although he had left it", async () => {
    const page = await aPage();
    await page.open(1);
    page.talkIn(6);
    page.voice.setState({ voiceConnected: false, voiceLeft: true });
    // Has to be written before the link is followed: followLink looks for a pick, and finding one
    // for the same channel treats the link as the user's choice.
    pendingVoiceJoin.write({ guildId: 1, channelId: 6, ts: Date.now() });
    page.link(6);
    expect(page.state()).toEqual([6, 6, "full", 1]);
  });

  test.each([
    ["too long ago is forgotten", { guildId: 1, channelId: 7, ts: Date.now() - 121_000 }, null],
    ["for another guild goes on waiting", { guildId: 2, channelId: 7, ts: 0 }, 2],
  ])("on another page %s", async (_, join, waitsFor) => {
    const page = await aPage();
    pendingVoiceJoin.write(join);
    await page.open(1);
    expect(page.state()).toEqual([5, undefined, "hidden", 0]);
    expect(pendingVoiceJoin.read()?.guildId ?? null).toBe(waitsFor);
  });
});

describe("any other choice of a voice channel", () => {
  test("a guild's main channel joins nothing and leaves a running room alone", async () => {
    // The main channel is itself a voice channel here. It becomes the open one without passing
    // through a pick or a link, so the room gets no channel.
    const page = await aPage({ mainChannelId: 6 });
    await page.open(1);
    expect(page.state()).toEqual([6, undefined, "hidden", 0]);
    page.talkIn(60, 2);
    await page.open(1);
    expect(page.state()).toEqual([6, 60, "hidden", 0]);
  });

  test("a link opens its channel once and joins it, unless the user talks elsewhere", async () => {
    const page = await aPage();
    page.link(6);
    await page.open(1);
    expect(page.state()).toEqual([6, 6, "full", 1]);
    expect(page.opened).toHaveBeenCalledOnce();

    page.talkIn(6);
    // The user talks in 6, so the link shows 7 on the page and leaves the room where it is.
    // Channel 99 is not listed, so its link is not over and the callback stays at two calls.
    page.link(7);
    expect(page.state()).toEqual([7, 6, "hidden", 1]);
    page.link(99);
    expect(page.opened).toHaveBeenCalledTimes(2);
  });

  test("a link that waits for a right is forgotten when the reader chooses himself", async () => {
    const page = await aPage();
    page.link(9);
    await page.open(1);
    page.voice.getState().requestFocus(9);
    expect(page.opened).not.toHaveBeenCalled();
    // One pick ends both the waiting link and the waiting focus. When channel 9 arrives
    // afterwards, nothing leads the reader away from 5.
    page.select(5);
    expect(page.opened).toHaveBeenCalledOnce();
    page.guild().upsertChannel(text(9));
    expect(page.state()[0]).toBe(5);
  });

  test("another page's wish is heard once, and shows a running room without a new join", async () => {
    const page = await aPage();
    page.talkIn(6);
    page.voice.getState().requestFocus(6);
    await page.open(1);
    expect(page.state()).toEqual([6, 6, "full", 0]);

    page.voice.getState().requestFocus(7);
    expect(page.state()).toEqual([7, 6, "hidden", 0]);
    // The wish for 7 was used up when it was shown, so opening the guild again leads to its main
    // channel 5. Channel 60 is not in this guild, and the wish for it is left standing.
    await page.open(1);
    expect(page.state()).toEqual([5, 6, "hidden", 0]);
    page.voice.getState().requestFocus(60);
    expect(page.voice.getState().focusChannelId).toBe(60);
  });

  test("during a call nothing is joined, then or later", async () => {
    const page = await aPage();
    page.callUi.getState().setHud({ owner: "dm" });
    // Unlike a pick, a link during a call leaves no join behind. The room gets no channel, and
    // clearing the HUD changes nothing.
    page.link(6);
    await page.open(1);
    page.callUi.getState().clearHud("dm");
    expect(page.state()).toEqual([6, undefined, "hidden", 0]);
  });

  test("a room that is moved to another channel takes the page along", async () => {
    const page = await aPage();
    await page.open(1);
    page.select(6);
    page.talkIn(6);
    const { setVoiceLeft, setVoiceChannel, setVoiceMode, requestFocus, requestJoin } =
      page.voice.getState();
    // The steps of a move, in order: the room has its new channel before the focus is asked for.
    // The page then finds both to be 7 and replaces the bare record named "voice" with the listed
    // one.
    setVoiceLeft(true);
    setVoiceChannel(voiceChannel(7, { name: "voice" }));
    setVoiceMode("full");
    requestFocus(7);
    requestJoin();
    expect(page.state()).toEqual([7, 7, "full", 2]);
    expect(page.voice.getState().voiceChannel?.name).toBe("канал 7");
  });

  test("a room that ended long ago is not joined, nor shown, when its server is opened", async () => {
    const page = await aPage();
    page.talkIn(7);
    page.voice.getState().requestFocus(7);
    // Leaving takes the waiting wish along with the room, so the guild opens on its main channel.
    // A wish made afterwards shows 7 but still joins nothing.
    page.voice.getState().leaveVoice();
    await page.open(1);
    expect(page.state()).toEqual([5, undefined, "hidden", 0]);
    page.voice.getState().requestFocus(7);
    expect(page.state()).toEqual([7, undefined, "hidden", 0]);
  });
});

test("the room stays when the page closes", async () => {
  const page = await aPage();
  await page.open(1);
  page.select(6);
  page.talkIn(6);
  // Closing only hides the room: its channel stays 6 and no further join is asked for.
  page.close();
  await settled();
  expect(page.state()).toEqual([6, 6, "hidden", 1]);
});
