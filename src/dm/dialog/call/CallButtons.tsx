import { MonitorUp, Phone, Video } from "lucide-react";
import type { Id } from "../../../core/records";
import { useDialogCall } from "./useDialogCall";

const CALLS = [
  { type: "audio", label: "Голосовой звонок", Icon: Phone },
  { type: "video", label: "Видеозвонок", Icon: Video },
  { type: "screen", label: "Показать экран", Icon: MonitorUp },
] as const;

/** Begins a call, or joins the one that the others have begun. */
export function CallButtons({ dialogId }: { dialogId: Id }) {
  const { start, joinableUserIds } = useDialogCall(dialogId);
  const canJoin = joinableUserIds.length > 0;
  return CALLS.map(({ type, label, Icon }) => {
    const isJoin = canJoin && type === "audio";
    const title = isJoin ? "Подключиться к звонку" : label;
    return (
      <button
        key={type}
        type="button"
        className={`btn-icon ${isJoin ? "is-active" : ""}`}
        title={title}
        aria-label={title}
        onClick={() => start(type)}
      >
        <Icon aria-hidden size={20} strokeWidth={1.75} />
      </button>
    );
  });
}
