/*
 * Receives invitations into voice channels and sees each one through to its end. An event from the
 * gateway is answered at once when the user is busy or already in that channel; otherwise it is
 * put into the state and rings, in the desktop shell's window if there is one and on the page if
 * not. It ends by the user's answer, by an event from the service or by the time limit. Nothing is
 * heard until `follow` is called, and what that returns ends it all.
 */
import { createStore } from "zustand/vanilla";
import type { StoreApi } from "zustand/vanilla";
import { afterRealTime } from "../../core/clock";
import type { Clock } from "../../core/clock";
import { desktopShell } from "../../core/desktopShell";
import { listenTo } from "../../core/gateway/listenTo";
import type { Gateway } from "../../core/gateway/listenTo";
import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { toText } from "../../core/toText";
import type { VoiceStore } from "../../voice/voiceStore";
import { pickVoiceChannel } from "../pendingVoiceJoin";
import { INVITE_LIMIT_MS } from "./inviteLimit";

/** Somebody calls the user into a voice channel. */
export interface GuildVoiceInviteOffer {
  readonly callId: string;
  readonly channelId: Id;
  readonly guildId: Id | null;
  readonly guildName?: string | null;
  readonly channelName?: string | null;
}

export interface IncomingInvitesState {
  readonly invite: GuildVoiceInviteOffer | null;
  /** The call that the desktop shell asks about in a window of its own; the page keeps still then. */
  readonly desktopInviteCallId: string | null;
}

/** Answers invitations, or lets the user answer them: one at a time. */
export interface IncomingInvites {
  readonly state: StoreApi<IncomingInvitesState>;
  readonly acceptInvite: () => void;
  readonly rejectInvite: (reason?: "rejected" | "busy") => void;
  /** Until the returned function is called. `openPage` leads to the channel that was accepted. */
  readonly follow: (openPage: (address: string) => void) => () => void;
}

interface Dependencies {
  readonly gateway: Gateway;
  readonly voice: VoiceStore;
  readonly clock: Clock;
}

export function incomingInvites({ gateway, voice, clock }: Dependencies): IncomingInvites {
  const state = createStore<IncomingInvitesState>(() => NOBODY_CALLS);
  // Does nothing until `follow` brings the real one.
  let openPage = (_address: string): void => {};

  // The fields come from outside and are converted first, so a channel id of "6" counts as 6.
  // Without a call id and a channel id there is nothing to answer to, and the event is dropped.
  function handleInvite(event?: Partial<Record<keyof GuildVoiceInviteOffer, unknown>>): void {
    const callId = toText(event?.callId);
    const channelId = toId(event?.channelId);
    if (!callId || channelId === null) return;
    const offer: GuildVoiceInviteOffer = {
      callId,
      channelId,
      guildId: toId(event?.guildId),
      guildName: toText(event?.guildName),
      channelName: toText(event?.channelName),
    };
    // Told twice, it rings on: "busy" would end it for both.
    if (state.getState().invite?.callId === callId) return;
    const { voiceChannel, voiceLeft, voiceFailed } = voice.getState();
    // A room that the user has left, or never got into, is still on screen, and he is in none.
    const currentId = voiceLeft || voiceFailed ? null : toId(voiceChannel?.id);
    // The order matters. A ringing invitation turns every other one away, even one into the user's
    // own channel. After that, a user in channel 5 accepts a call into 5 without ringing and is
    // busy for one into 6; a user in no channel is rung.
    if (state.getState().invite) answer(offer, "busy");
    else if (currentId === channelId) answer(offer);
    else if (currentId !== null) answer(offer, "busy");
    else void show(offer);
  }

  async function show(invite: GuildVoiceInviteOffer): Promise<void> {
    const shell = desktopShell();
    const { callId, channelId, guildId, guildName, channelName } = invite;
    // A shell may lack this function; the page asks then, as it does without a shell.
    const canShellAsk = shell !== undefined && "showCallPrompt" in shell;
    // Set before the shell is asked, so an end that arrives while its window opens finds the
    // invitation.
    state.setState({ invite, desktopInviteCallId: canShellAsk ? callId : null });
    // The timer isn't cancelled when the call ends sooner. It carries its call id, so it does
    // nothing to a later invitation.
    afterRealTime(clock, INVITE_LIMIT_MS, () => handleEnd({ callId }));
    try {
      await shell?.showCallPrompt?.({
        source: "guild-voice-invite",
        callId,
        channelId,
        guildId,
        callType: "audio",
        title: "Приглашение в голосовой канал",
        name: guildName || "Голосовой канал",
        subtitle: `#${channelName || "канал"}`,
      });
    } catch {
      // Then the page asks.
      if (state.getState().desktopInviteCallId === callId) {
        // Another call may be ringing by the time the shell fails, so the mark is removed only if
        // it is still this call's.
        state.setState({ desktopInviteCallId: null });
      }
    }
  }

  function answer(
    { callId, channelId }: GuildVoiceInviteOffer,
    reason?: "rejected" | "busy",
  ): void {
    if (reason) gateway.emit("voice.invite.reject", { callId, channelId, reason });
    else gateway.emit("voice.invite.accept", { callId, channelId });
  }

  // Serves the events of the service and the time limit alike. An end that names another call
  // leaves the ringing one alone.
  function handleEnd(event?: { callId?: unknown }): void {
    const { invite } = state.getState();
    if (!invite || toText(event?.callId) !== invite.callId) return;
    // Has to come before the state is emptied: it looks there for whether the shell is asking.
    hideDesktopPrompt();
    state.setState(NOBODY_CALLS);
  }

  function hideDesktopPrompt(): void {
    if (state.getState().desktopInviteCallId === null) return;
    desktopShell()
      ?.hideCallPrompt?.()
      .catch(() => {
        // It has gone by itself.
      });
  }

  function acceptInvite(): void {
    const { invite } = state.getState();
    if (!invite) return;
    answer(invite);
    // Emptied at once, so a second press finds no invitation and sends no second answer.
    state.setState(NOBODY_CALLS);
    const { guildId, channelId } = invite;
    // The service has been told by now, but without a guild there is no page to lead to.
    if (guildId === null) return;
    // Gives the address of the channel's page and leaves the join pending for it, as a pick by
    // hand does.
    openPage(pickVoiceChannel(guildId, channelId));
  }

  function rejectInvite(reason: "rejected" | "busy" = "rejected"): void {
    const { invite } = state.getState();
    if (!invite) return;
    answer(invite, reason);
    state.setState(NOBODY_CALLS);
  }

  return {
    state,
    acceptInvite,
    rejectInvite,
    follow(open) {
      openPage = open;
      const endEvents = listenTo(gateway, {
        "voice.invite": handleInvite,
        "voice.invite.accept": handleEnd,
        "voice.invite.reject": handleEnd,
        "voice.invite.timeout": handleEnd,
      });
      const endActions = desktopShell()?.onCallAction?.(({ source, action, callId }) => {
        const { invite } = state.getState();
        // An action that names an older call is ignored; one that names none is taken to mean the
        // current invitation.
        if (source !== "guild-voice-invite" || (callId && callId !== invite?.callId)) return;
        if (action === "accept") acceptInvite();
        else if (action === "reject") rejectInvite();
      });
      return () => {
        endEvents();
        endActions?.();
        // Before the state is emptied, for the same reason as in `handleEnd`.
        hideDesktopPrompt();
        state.setState(NOBODY_CALLS);
      };
    },
  };
}

/**
 * `setState` merges, so both fields have to be named here: one left out would keep its old value.
 */
const NOBODY_CALLS: IncomingInvitesState = { invite: null, desktopInviteCallId: null };
