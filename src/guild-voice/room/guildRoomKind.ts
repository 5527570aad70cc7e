/*
 * Describes the guild's voice room to the shared session as one object of names, texts and
 * callbacks. The callbacks that depend on the stores read them at each call, so their answers
 * follow the present state and not the one at creation.
 */
import { guildIdOf, toId } from "../../core/recordFields";
import type { Id } from "../../core/records";
import type { CallUiStore } from "../../voice/callUiStore";
import { createLoudness } from "../../voice/session/people/loudness";
import type { RoomKind } from "../../voice/session/roomKind";
import type { VoiceStore } from "../../voice/voiceStore";
import type { GuildRoomStore } from "./guildRoomState";
import { takeRightsOnJoining, whyNotSpeak } from "./roomRights";
import { mayJoinUnasked } from "../mayJoin";

interface Dependencies {
  readonly voice: VoiceStore;
  readonly callUi: CallUiStore;
  /** Ends a call that runs in a dialog. */
  readonly closeDmCall: (channelId: Id) => void;
}

/** Tells the shared session how a guild's voice room differs from a call. */
export function guildRoomKind(
  { voice, callUi, closeDmCall }: Dependencies,
  state: GuildRoomStore,
): RoomKind {
  return {
    owner: "guild",
    prefix: "voice",
    key: "channelId",
    state,
    absent: "Not in channel",
    // Grows by half a second with each count and has no upper limit here: 600 ms for 0, 1100 for
    // 1, 2100 for 3.
    retryMs: (count) => 600 + count * 500,
    transports: ["recv", "send"],
    leavesToRejoin: false,
    makeRoom: closeDmCall,
    welcome: (reply) => takeRightsOnJoining(state, reply),
    // No record in the heads-up counts as the guild's own, so only a call's record or voiceLeft
    // forbids the return. manualLeave is not passed and so plays no part.
    mayRejoin: () =>
      mayJoinUnasked({
        voiceLeft: voice.getState().voiceLeft,
        activeSessionOwner: callUi.getState().hud?.owner,
      }),
    // A user without an entry gives undefined, which the strict comparison turns into false.
    isUnwanted: (userId) => voice.getState().userMutes[userId] === true,
    createLoudness,
    telemetry() {
      // The channel comes from the voice store and not from the room's state, and its id serves as
      // the scope too.
      const { voiceChannel } = voice.getState();
      const channelId = toId(voiceChannel?.id);
      return { guildId: guildIdOf(voiceChannel), channelId, scopeId: channelId };
    },
    texts: {
      joinFailed: "Не удалось подключиться к голосовому каналу.",
      noReply: "Не удалось войти в канал",
      noMicrophone: "Микрофон недоступен. Вы подключены в режиме прослушивания.",
      migrationFailed: "Не удалось сменить голосовой сервер. Переподключаемся...",
      whyNotSpeak,
      noCameraRight: "Нет прав на включение камеры в этом канале.",
      noScreenRight: "Нет прав на демонстрацию экрана в этом канале.",
    },
  };
}
