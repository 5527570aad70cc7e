/*
 * Draws one button for each entry of CALLS and hands its type to start of useDialogCall, which
 * decides whether the press calls, joins or switches media.
 */
import { MonitorUp, Phone, Video } from "lucide-react";
import type { Id } from "../../../core/records";
import { IconButton } from "../../../ui/IconButton";
import { useDialogCall } from "./useDialogCall";

const CALLS = [
  { type: "audio", label: "Голосовой звонок", icon: Phone },
  { type: "video", label: "Видеозвонок", icon: Video },
  { type: "screen", label: "Показать экран", icon: MonitorUp },
] as const;

/** Begins a call, or joins the one that the others have begun. */
export function CallButtons({ dialogId }: { dialogId: Id }) {
  const { start, joinableUserIds } = useDialogCall(dialogId);
  const canJoin = joinableUserIds.length > 0;
  return CALLS.map(({ type, label, icon }) => {
    // Only the audio button is relabelled and highlighted. The other two keep their labels, yet a
    // press on them joins as well while a call is joinable.
    const isJoin = canJoin && type === "audio";
    return (
      <IconButton
        key={type}
        icon={icon}
        size={20}
        label={isJoin ? "Подключиться к звонку" : label}
        className={isJoin ? "is-active" : ""}
        onClick={() => start(type)}
      />
    );
  });
}
