import type { DmCallState } from "../calls/dmCallState";
import { toId } from "../core/recordFields";
import type { Channel, Id } from "../core/records";

/** The way back to what the user is talking in. */
export interface ReturnToCall {
  label: string;
  sublabel: string;
  path: string;
  /** The voice channel to bring into view on the guild's page. */
  focusChannelId: Id | null;
}

interface GuildVoice {
  voiceChannel: (Channel & { channelId?: Id | null }) | null;
  voiceConnected: boolean;
  voiceLeft: boolean;
}

/** A call comes before a guild's voice room, even while it only rings. */
export function resolveReturnToCall(call: DmCallState, voice: GuildVoice): ReturnToCall | null {
  const dialogId = toId(call.dialogId);
  if (call.status && call.status !== "idle" && dialogId !== null) {
    return {
      label: "Вернуться к звонку",
      sublabel: "Личный звонок",
      path: `/dm/${dialogId}`,
      focusChannelId: null,
    };
  }

  const channel = voice.voiceChannel;
  const guildId = toId(channel?.guild?.id ?? channel?.guildId ?? channel?.guild?.guildId);
  if (!channel || guildId === null || (voice.voiceLeft && !voice.voiceConnected)) {
    return null;
  }
  return {
    label: channel.name || "Голосовой канал",
    sublabel: "Вернуться к комнате",
    path: `/guilds/${guildId}`,
    focusChannelId: toId(channel.id ?? channel.channelId),
  };
}
