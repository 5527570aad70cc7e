import { useState } from "react";
import { attempt } from "../core/api/attempt";
import type { AttemptState } from "../core/api/attempt";
import { SERVICE_SILENT } from "../core/api/refusal";
import type { GuildMember, Id } from "../core/records";
import { DigitsField } from "../ui/forms/DigitsField";
import { Form, FormErrorText, SubmitButton } from "../ui/forms/Form";
import { TextField } from "../ui/forms/TextField";
import { Modal } from "../ui/Modal";
import { moderate, sanctionOf } from "./members/sanctions";
import type { ModerationAction } from "./members/sanctions";

const WHAT_HAPPENS: Readonly<Record<ModerationAction, string>> = {
  kick: "Вы уверены, что хотите кикнуть пользователя?",
  ban: "Блокировка пользователя на сервере.",
  mute: "Мут блокирует отправку сообщений.",
  unmute: "Снять мут с пользователя?",
  deafen: "Отключить звук для пользователя в голосовых каналах.",
  undeafen: "Включить звук для пользователя?",
};
/** What an empty duration means; the other actions have none. */
const WITHOUT_DURATION: Partial<Record<ModerationAction, string>> = {
  ban: "бесконечно",
  mute: "10",
  deafen: "10",
};

export interface ModerationProps {
  guildId: Id;
  member: GuildMember;
  action: ModerationAction;
  /** Also when the dialog was closed before the service had answered. */
  onDone: () => void;
  onClose: () => void;
}

/** Asks for what a moderator's action needs, and carries it out. */
export function ModerationDialog({ guildId, member, action, onDone, onClose }: ModerationProps) {
  const [reason, setReason] = useState("");
  const [durationMinutes, setDurationMinutes] = useState("");
  const [request, show] = useState<AttemptState>({ busy: false, error: null });
  const withoutDuration = WITHOUT_DURATION[action];

  async function confirm(): Promise<void> {
    const sanction = sanctionOf(action, { reason, durationMinutes });
    const isDone = await attempt(() => moderate(action, guildId, member.id, sanction), {
      show,
      failure: "Недостаточно прав.",
      silence: SERVICE_SILENT,
    });
    if (!isDone) return;
    onDone();
    onClose();
  }

  return (
    <Modal title="Модерация" onClose={onClose}>
      <p className="truncate">Пользователь: {member.user.username || "Пользователь"}</p>
      <p className="muted">{WHAT_HAPPENS[action]}</p>
      <Form {...request} onSubmit={confirm}>
        {withoutDuration && (
          <DigitsField
            label={`Длительность (минуты, пусто = ${withoutDuration})`}
            name="durationMinutes"
            placeholder="Например: 60"
            value={durationMinutes}
            onText={setDurationMinutes}
          />
        )}
        {!action.startsWith("un") && (
          <TextField
            label="Причина (необязательно)"
            name="reason"
            placeholder="Например: спам"
            value={reason}
            onText={setReason}
          />
        )}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton>{request.busy ? "Сохраняем..." : "Подтвердить"}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}
