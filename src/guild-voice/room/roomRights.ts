import { listenTo } from "../../core/gateway/listenTo";
import { guildIdOf, toId } from "../../core/recordFields";
import { tellError } from "../../voice/session/roomState";
import type { RoomState, VoicePermissions } from "../../voice/session/roomState";
import { Refusal } from "../../voice/session/voiceRequest";
import type { GuildRoomStore } from "./guildRoomState";
import type { GuildVoiceRoom } from "./guildVoiceRoom";
import {
  sessionFacts,
  shouldApplyVoicePermissionsToActiveSession,
  shouldRefreshVoicePermissions,
} from "./sessionPredicates";

const NO_CONNECT_RIGHT = "Нет прав для подключения к голосовому каналу.";

interface Rights {
  channelId?: unknown;
  voicePermissions?: unknown;
  muted?: unknown;
  deafened?: unknown;
}

/** What the right to speak does to the member's own mute. */
export interface MemberRights {
  /** Throws when he may not be in the channel at all. */
  readonly onJoined: (reply: Rights) => void;
  /** The member can't speak, and sees it on his microphone. */
  readonly muteWithoutRight: () => void;
}

export function memberRights(state: GuildRoomStore): MemberRights {
  /** `muted` comes from a missing right alone, and ends with the join that gives it. */
  let isMutedWithoutRight = false;
  // Whoever changes the mute by hand has decided for himself.
  state.subscribe(({ muted }, previous) => {
    if (muted !== previous.muted) isMutedWithoutRight = false;
  });

  function muteWithoutRight(): void {
    const { muted, serverMuted } = state.getState();
    state.setState({ muted: true });
    tellError(state, "microphone", whyNotSpeak(serverMuted));
    if (!muted) isMutedWithoutRight = true;
  }

  return {
    muteWithoutRight,
    onJoined(reply) {
      const rights = readRights(reply);
      state.setState(rights);
      if (!rights.voicePermissions.connect) throw new Refusal(NO_CONNECT_RIGHT);
      if (!rights.voicePermissions.speak) muteWithoutRight();
      else if (isMutedWithoutRight) state.setState({ muted: false });
    },
  };
}

/** Keeps to what the service lets the member do, also when that changes. */
export function followRights(
  room: GuildVoiceRoom,
  { muteWithoutRight }: Pick<MemberRights, "muteWithoutRight">,
): void {
  const { state, dependencies, signalling, producers } = room;

  function applyVoicePermissionsUpdate(rights: Rights | null | undefined): void {
    if (!room.isHere(rights)) return;
    const changes = readRights(rights);
    state.setState(changes);
    const { connect, speak, video, stream } = changes.voicePermissions;
    if (!connect) {
      room.leaveChannel();
      room.tellError("server", NO_CONNECT_RIGHT);
      return;
    }
    if (!video) void producers.closeProducer("camera");
    if (!stream) {
      void producers.closeProducer("screen");
      void producers.closeProducer("screenAudio");
    }
    if (!shouldApplyVoicePermissionsToActiveSession(sessionFacts(room)) || changes.serverDeafened)
      return;
    if (!speak) muteWithoutRight();
    else void room.microphone.start();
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
