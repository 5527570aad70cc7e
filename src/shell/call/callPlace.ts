import type { DmCallState } from "../../calls/dmCallState";
import { toId } from "../../core/recordFields";
import type { Channel, Id } from "../../core/records";
import type { CallHud } from "../../voice/CallUiProvider";
import { isInVoice } from "../../voice/voiceStore";

type CallRecord = Pick<CallHud, "title" | "subtitle" | "dialogId" | "guildId" | "channelId">;

/** Title and subtitle of the call panel: from the call's record, or from the channel until there is one. */
export function callHeading(
  hud: CallRecord | null,
  channel: Channel | null,
): { title: string; subtitle: string } {
  const room = channel?.guild?.name || channel?.guildName || channel?.name || "";
  return {
    title: hud
      ? hud.title || (channel ? "В голосовом канале" : "Голосовой канал")
      : "Ожидание подключения",
    subtitle: hud ? (hud.subtitle ?? "") : room,
  };
}

export interface CallPlace {
  path: string;
  /** The voice channel to bring into view on the guild's page. */
  focusChannelId: Id | null;
}

/** The page of the call. A call in a dialog comes before a guild's room, even while it only rings. */
export function callPlace(
  hud: CallRecord | null,
  call: Pick<DmCallState, "status" | "dialogId">,
  channel: Channel | null,
): CallPlace | null {
  const dialogId = toId(hud?.dialogId ?? call.dialogId);
  if (call.status !== "idle" && dialogId !== null) {
    return { path: `/dm/${dialogId}`, focusChannelId: null };
  }
  const guildId = toId(
    hud?.guildId ?? channel?.guild?.id ?? channel?.guildId ?? channel?.guild?.guildId,
  );
  const channelId = toId(hud?.channelId ?? channel?.id);
  return guildId !== null && channelId !== null
    ? { path: `/guilds/${guildId}`, focusChannelId: channelId }
    : null;
}

/** The button that leads back to the call on a phone, which has no call panel. */
export function resolveReturnToCall(
  call: Pick<DmCallState, "status" | "dialogId">,
  voice: Parameters<typeof isInVoice>[0],
  /** Of a call in a group. */
  groupTitle: string | null = null,
): (CallPlace & { label: string; sublabel: string }) | null {
  const room = isInVoice(voice) ? voice.voiceChannel : null;
  const place = callPlace(null, call, room);
  if (!place) {
    return null;
  }
  return place.focusChannelId === null
    ? { ...place, label: "Вернуться к звонку", sublabel: groupTitle ?? "Личный звонок" }
    : { ...place, label: room?.name || "Голосовой канал", sublabel: "Вернуться к комнате" };
}
