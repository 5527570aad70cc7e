import { listenTo } from "../../core/gateway/listenTo";
import { guildIdOf, toId } from "../../core/recordFields";
import type { GuildVoiceRoom, RoomBase } from "../../voice/session/voiceRoom";
import type { RoomState, VoicePermissions } from "../../voice/session/roomState";
import {
  sessionFacts,
  shouldApplyVoicePermissionsToActiveSession,
  shouldRefreshVoicePermissions,
} from "./sessionPredicates";

export const NO_CONNECT_RIGHT = "Нет прав для подключения к голосовому каналу.";

interface Rights {
  channelId?: unknown;
  voicePermissions?: unknown;
  muted?: unknown;
  deafened?: unknown;
}

/** Keeps to what the service lets the member do, also when that changes. */
export function followRights(room: GuildVoiceRoom): void {
  const { state, session, dependencies, signalling, producers } = room;

  function applyVoicePermissionsUpdate(rights: Rights | null | undefined): void {
    if (!room.isHere(rights)) return;
    const changes = readRights(rights);
    state.setState(changes);
    const { connect, speak, video, stream } = changes.voicePermissions;
    if (!connect) {
      room.leaveChannel();
      state.setState({ error: NO_CONNECT_RIGHT });
      return;
    }
    if (!video) void producers.closeProducer("camera");
    if (!stream) {
      void producers.closeProducer("screen");
      void producers.closeProducer("screenAudio");
    }
    if (!shouldApplyVoicePermissionsToActiveSession(sessionFacts(room)) || changes.serverDeafened)
      return;
    if (!speak) muteWithoutRight(room);
    else void room.microphone.start();
  }

  async function refreshVoicePermissions(): Promise<void> {
    const { channelId } = state.getState();
    const isCurrent = room.holdSession();
    if (!shouldRefreshVoicePermissions(sessionFacts(room))) return;
    try {
      const rights = await signalling.emitVoiceAsync<Rights>("voice.refreshPermissions");
      if (isCurrent() && rights?.voicePermissions) {
        applyVoicePermissionsUpdate({ channelId, ...rights });
      }
    } catch {
      // The service tells of a change by itself, too.
    }
  }

  function isOtherGuild(guildId: unknown): boolean {
    const ownGuildId = guildIdOf(dependencies.voice.getState().voiceChannel);
    return toId(guildId) !== null && ownGuildId !== null && toId(guildId) !== ownGuildId;
  }

  room.onClose(signalling.listen({ "voice.permissions": applyVoicePermissionsUpdate }));
  room.onClose(
    listenTo(dependencies.gateway, {
      "guild.sync"(event?: { guildId?: unknown }) {
        if (!isOtherGuild(event?.guildId)) void refreshVoicePermissions();
      },
    }),
  );
  // Whoever changes the mute by hand has decided for himself.
  room.onClose(
    state.subscribe(({ muted }, previous) => {
      if (muted !== previous.muted) session.mutedWithoutRight = false;
    }),
  );
}

/** The member can't speak, and sees it on his microphone. */
export function muteWithoutRight({ state, session }: RoomBase): void {
  const { muted, serverMuted } = state.getState();
  state.setState({ muted: true, error: whyNotSpeak(serverMuted) });
  if (!muted) session.mutedWithoutRight = true;
}

export function whyNotSpeak(serverMuted: boolean): string {
  return serverMuted ? "Вы замьючены и не можете говорить." : "Нет прав говорить в этом канале.";
}

export function readRights(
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
