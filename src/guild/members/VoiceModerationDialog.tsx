import { useState } from "react";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import type { GuildMember, Id } from "../../core/records";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { DigitsField } from "../../ui/forms/DigitsField";
import { Form, FormErrorText, SubmitButton } from "../../ui/forms/Form";
import { TextField } from "../../ui/forms/TextField";
import { Modal } from "../../ui/Modal";
import { moderate, voiceSanctionOf } from "./sanctions";
import type { SanctionMode, VoiceModerationAction } from "./sanctions";

const MODES: readonly { key: SanctionMode; label: string }[] = [
  { key: "temporary", label: "На время" },
  { key: "permanent", label: "Навсегда" },
  { key: "disable", label: "Отключить блок" },
];

interface Props {
  guildId: Id;
  member: GuildMember;
  username: string;
  action: VoiceModerationAction;
  /** Resolves once the list of members shows the change. */
  onDone: () => Promise<void>;
  onClose: () => void;
}

/** The moderation of somebody in a voice channel, for whom a block can be for ever or be lifted. */
export function VoiceModerationDialog(props: Props) {
  const { guildId, member, username, action, onDone, onClose } = props;
  const [mode, setMode] = useState<SanctionMode>(
    isBlocked(action, member) ? "disable" : "temporary",
  );
  const [reason, setReason] = useState("");
  const [durationMinutes, setDurationMinutes] = useState(action === "ban" ? "1440" : "60");
  const [request, show] = useState<AttemptState>({ busy: false, error: null });
  const isKick = action === "kick";

  async function confirm(): Promise<void> {
    const [act, sanction] = voiceSanctionOf(action, mode, { reason, durationMinutes });
    const isDone = await attempt(
      async () => {
        await moderate(act, guildId, member.id, sanction);
        await onDone();
      },
      { show, failure: "Не удалось применить действие." },
    );
    if (isDone) onClose();
  }

  return (
    <Modal title="Модерация участника" onClose={onClose}>
      <p className="muted">Пользователь: {username}</p>
      <Form {...request} onSubmit={confirm}>
        {!isKick && (
          <ChoiceField
            label="Режим"
            options={action === "ban" ? MODES.slice(0, 2) : MODES}
            value={mode}
            onChoose={setMode}
          />
        )}
        {!isKick && mode === "temporary" && (
          <DigitsField
            label="Длительность в минутах"
            name="durationMinutes"
            placeholder="60"
            value={durationMinutes}
            onText={setDurationMinutes}
          />
        )}
        {mode !== "disable" && (
          <TextField
            label="Причина (необязательно)"
            name="reason"
            placeholder="Например: нарушение правил"
            value={reason}
            onText={setReason}
          />
        )}
        <FormErrorText />
        <div className="modal-actions">
          <button type="button" className="btn-ghost" onClick={onClose}>
            Отмена
          </button>
          <SubmitButton>{request.busy ? "Применяем..." : "Подтвердить"}</SubmitButton>
        </div>
      </Form>
    </Modal>
  );
}

function isBlocked(
  action: VoiceModerationAction,
  { mutedUntil, deafenedUntil }: GuildMember,
): boolean {
  if (action === "deafen") return Boolean(deafenedUntil);
  return (action === "voice-mic" || action === "chat-lock") && Boolean(mutedUntil);
}
