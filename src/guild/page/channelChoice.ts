import type { StoreApi } from "zustand";
import { guildIdOf, voiceChannelIdOf } from "../../core/recordFields";
import type { Channel, Id } from "../../core/records";
import { shouldRequestVoiceJoin } from "../../guild-voice/mayJoin";
import { isStillPicked, takePendingVoiceJoin } from "../../guild-voice/pendingVoiceJoin";
import type { PendingVoiceJoin } from "../../guild-voice/pendingVoiceJoin";
import { isInDmCall } from "../../voice/callUiStore";
import type { CallUiStore } from "../../voice/callUiStore";
import { forceDmCallClose } from "../../voice/forceDmCallClose";
import { tellTalkBegins } from "../../voice/talkBegins";
import { isJoiningVoice } from "../../voice/voiceStore";
import type { VoiceStore } from "../../voice/voiceStore";
import { isVisibleChannel } from "./guildLists";
import type { GuildState } from "./guildState";

/** A channel named by the page's address. */
export interface ChannelLink {
  channelId: Id;
  /** It was opened, or the reader has chosen a channel himself. */
  onOver: () => void;
}

interface ChannelChoice {
  selectChannel: (channel: Channel) => void;
  /** Opens the channel as soon as the guild has it; null when the address names none any more. */
  followLink: (link: ChannelLink | null) => void;
  /** To be called before the guild opens. */
  enterGuild: (guildId: Id | null) => void;
  /** Opens and joins what others ask for, until the returned function is called. */
  follow: () => () => void;
}

interface Dependencies {
  guild: StoreApi<GuildState>;
  voice: VoiceStore;
  callUi: CallUiStore;
  /** A channel has opened that was asked for elsewhere: by a link, a notice or the voice room. */
  onWanted: () => void;
}

/**
 * Which channel of the guild is open, and what that means for the one voice room of the client. Only
 * a voice channel that the user picks takes the room away from the channel that it is in: a link or a
 * guild's main channel must never end a conversation. Another page's wish to show a channel joins nothing.
 */
export function createChannelChoice({
  guild,
  voice,
  callUi,
  onWanted,
}: Dependencies): ChannelChoice {
  let pickedElsewhere: PendingVoiceJoin | null = null;
  let link: ChannelLink | null = null;
  /** Picked during a call, which ends first. */
  let joinAfterCall: Id | null = null;

  function mayJoin(channelId: Id, isPicked: boolean): boolean {
    const { voiceChannel, voiceConnected, voiceLeft } = voice.getState();
    return shouldRequestVoiceJoin({
      targetChannelId: channelId,
      currentVoiceChannelId: voiceChannel?.id,
      voiceConnected,
      isVoiceConnecting: isJoiningVoice(voice.getState()),
      voiceLeft,
      activeSessionOwner: callUi.getState().hud?.owner,
      explicit: isPicked,
    });
  }

  function openChannel(channel: Channel, isPicked: boolean): void {
    joinAfterCall = null;
    const joins = channel.type === "voice" && mayJoin(channel.id, isPicked);
    if (joins) tellTalkBegins();
    guild.getState().setActiveChannel(channel);
    if (channel.type !== "voice") return;

    if (joins || isPicked) voice.getState().setVoiceChannel(withGuild(channel, guild.getState()));
    if (!joins) return;
    if (isInDmCall(callUi.getState())) {
      joinAfterCall = channel.id;
      forceDmCallClose(channel.id);
    } else {
      voice.getState().requestJoin(isPicked ? "choice" : "address");
    }
  }

  function takePick(guildId: Id | null): void {
    const pick = guildId && takePendingVoiceJoin(guildId);
    if (pick) pickedElsewhere = pick;
  }

  /** Whoever has chosen for himself is not led away later, when a channel that was waited for comes. */
  function endWaiting(): void {
    const ended = link;
    link = null;
    pickedElsewhere = null;
    voice.setState({ focusChannelId: null });
    ended?.onOver();
  }

  /** What others ask the page to show waits until the guild has the channel. */
  function openWhatIsWanted(): void {
    const { guildId, channels, loading } = guild.getState();
    if (loading) return;
    const listed = (id: Id | null): Channel | undefined =>
      id === null ? undefined : channels.find((channel) => channel.id === id);

    const pick = pickedElsewhere?.guildId === guildId ? pickedElsewhere : null;
    const picked = pick && isStillPicked(pick) ? pick.channelId : null;
    const target = listed(link?.channelId ?? picked);
    if (target) {
      const opened = link;
      link = null;
      pickedElsewhere = null;
      openChannel(target, target.id === picked);
      opened?.onOver();
      onWanted();
    }

    const { focusChannelId, voiceChannel, setVoiceChannel } = voice.getState();
    const focused = listed(focusChannelId);
    if (focused) {
      voice.setState({ focusChannelId: null });
      // A room that was moved has only the name that came with the order, or the one of its last channel.
      if (voiceChannel?.id === focused.id) setVoiceChannel(withGuild(focused, guild.getState()));
      // A wish to see a channel is no wish to talk in it.
      joinAfterCall = null;
      guild.getState().setActiveChannel(focused);
      onWanted();
    }
  }

  /** The room would join by itself once no call is in its way, but muted, as after a link. */
  function joinOnceCallIsOver(): void {
    const channelId = joinAfterCall;
    const isOpen = guild.getState().activeChannel?.id === channelId;
    if (channelId === null || !isOpen || isInDmCall(callUi.getState())) return;
    joinAfterCall = null;
    voice.getState().requestJoin();
  }

  function keepInStep(): void {
    openWhatIsWanted();
    joinOnceCallIsOver();
  }

  return {
    selectChannel(channel) {
      if (!isVisibleChannel(channel)) return;
      endWaiting();
      guild.getState().setRefusal(null);
      openChannel(channel, true);
    },
    followLink(next) {
      link = next;
      // Whoever accepts an invitation into a room has picked the channel that the link names.
      takePick(guild.getState().guildId);
      keepInStep();
    },
    enterGuild(guildId) {
      joinAfterCall = null;
      takePick(guildId);
    },
    follow() {
      const ends = [guild, voice, callUi].map((store) => store.subscribe(keepInStep));
      keepInStep();
      return () => ends.forEach((end) => end());
    },
  };
}

/** The room outlives the page, so its channel has to say itself which guild it belongs to. */
function withGuild(channel: Channel, { guild, guildId }: GuildState): Channel {
  return {
    ...channel,
    id: voiceChannelIdOf(channel) ?? channel.id,
    guildId: guildIdOf(channel) ?? guild?.id ?? guildId,
    guild: channel.guild ?? guild,
  };
}
