import { listenTo } from "../../core/gateway/listenTo";
import { guildIdOf, toId } from "../../core/recordFields";
import { shut } from "../../voice/session/ownWishes";
import { tellError } from "../../voice/session/roomState";
import type { RoomError, RoomState, VoicePermissions } from "../../voice/session/roomState";
import { Refusal } from "../../voice/session/joining/voiceRequest";
import type { GuildRoomStore } from "./guildRoomState";
import type { GuildVoiceRoom } from "./guildVoiceRoom";
import {
  sessionFacts,
  shouldApplyVoicePermissionsToActiveSession,
  shouldRefreshVoicePermissions,
} from "../mayJoin";

const NO_CONNECT_RIGHT = "Нет прав для подключения к голосовому каналу.";

interface Rights {
  channelId?: unknown;
  voicePermissions?: unknown;
  muted?: unknown;
  deafened?: unknown;
}

/**
 * Takes in what the service lets the member do. What it forbids is shut, and stays so until he presses again.
 * Gives false when he may not be in the channel at all.
 */
function takeRights(state: GuildRoomStore, given: Rights | null | undefined): boolean {
  const rights = readRights(given);
  const { connect, speak, video, stream } = rights.voicePermissions;
  state.setState(rights);
  if (!speak || rights.serverDeafened) shut(state, "microphone");
  if (!video) shut(state, "camera");
  if (!stream) shut(state, "screen");
  // Only what is new: it is asked for at every change in the server.
  const told = state.getState().errors.find(isAboutSpeaking)?.text ?? null;
  const whyNot = speak ? null : whyNotSpeak(rights.serverMuted);
  if (whyNot !== told) tellError(state, "microphone", whyNot);
  return connect;
}

/** Throws when the member may not be in the channel at all. */
export function takeRightsOnJoining(state: GuildRoomStore, reply: Rights): void {
  if (!takeRights(state, reply)) throw new Refusal(NO_CONNECT_RIGHT);
}

/** Keeps to what the service lets the member do, also when that changes. */
export function followRights(room: GuildVoiceRoom): void {
  const { state, dependencies, signalling } = room;

  function applyVoicePermissionsUpdate(rights: Rights | null | undefined): void {
    if (!room.isHere(rights)) return;
    const couldSpeak = state.getState().voicePermissions.speak;
    if (!takeRights(state, rights)) {
      room.leaveChannel();
      room.tellError("server", NO_CONNECT_RIGHT);
      return;
    }
    const canSpeakAgain = !couldSpeak && state.getState().voicePermissions.speak;
    // Published now, but shut: his press opens it without a delay.
    if (canSpeakAgain && shouldApplyVoicePermissionsToActiveSession(sessionFacts(room))) {
      void room.microphone.start();
    }
  }

  async function refreshVoicePermissions(): Promise<void> {
    const { roomId } = state.getState();
    const isCurrent = room.holdSession();
    if (!shouldRefreshVoicePermissions(sessionFacts(room))) return;
    try {
      const rights = await signalling.emitVoiceAsync<Rights>("refreshPermissions");
      if (isCurrent() && rights?.voicePermissions) {
        applyVoicePermissionsUpdate({ channelId: roomId, ...rights });
      }
    } catch {
      // The service tells of a change by itself, too.
    }
  }

  function isOtherGuild(guildId: unknown): boolean {
    const ownGuildId = guildIdOf(dependencies.voice.getState().voiceChannel);
    return toId(guildId) !== null && ownGuildId !== null && toId(guildId) !== ownGuildId;
  }

  room.onClose(signalling.listen({ permissions: applyVoicePermissionsUpdate }));
  room.onClose(
    listenTo(dependencies.gateway, {
      "guild.sync"(event?: { guildId?: unknown }) {
        if (!isOtherGuild(event?.guildId)) void refreshVoicePermissions();
      },
    }),
  );
}

export function whyNotSpeak(serverMuted: boolean): string {
  return serverMuted ? "Вы замьючены и не можете говорить." : "Нет прав говорить в этом канале.";
}

function isAboutSpeaking({ text }: RoomError): boolean {
  return text === whyNotSpeak(true) || text === whyNotSpeak(false);
}

function readRights(
  rights: Rights | null | undefined,
): Pick<RoomState, "voicePermissions" | "serverMuted" | "serverDeafened"> {
  return {
    voicePermissions: normalizeVoicePermissions(rights?.voicePermissions),
    serverMuted: Boolean(rights?.muted),
    serverDeafened: Boolean(rights?.deafened),
  };
}

/** A right that the service doesn't mention is given. */
function normalizeVoicePermissions(incoming: unknown): VoicePermissions {
  const given = (incoming ?? {}) as Record<keyof VoicePermissions, unknown>;
  return {
    connect: given.connect !== false,
    speak: given.speak !== false,
    video: given.video !== false,
    stream: given.stream !== false,
  };
}
