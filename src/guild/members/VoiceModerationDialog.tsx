/*
 * Puts a choice of mode on top of the shared moderation form. The mode decides whether the form
 * asks for a duration and a reason, and on confirming it is combined with the action and the typed
 * values into one request. Progress, errors and closing after success are left to the form.
 */
import { useState } from "react";
import type { GuildMember, Id } from "../../core/records";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import { ModerationForm } from "./ModerationForm";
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
  action: VoiceModerationAction;
  /** Reads the members anew. */
  onDone: () => void;
  onClose: () => void;
}

/** The moderation of somebody in a voice channel, for whom a block can be for ever or be lifted. */
export function VoiceModerationDialog({ guildId, member, action, onDone, onClose }: Props) {
  // Read at mounting only: a member who is already blocked starts at lifting the block, and later
  // changes of his record don't move the choice.
  const [mode, setMode] = useState<SanctionMode>(
    isBlocked(action, member) ? "disable" : "temporary",
  );
  // A kick shows no modes and stays at "temporary", so it still asks for a reason but for no
  // duration.
  const isKick = action === "kick";
  const duration = { label: "Длительность в минутах", placeholder: "60" };
  return (
    <ModerationForm
      title="Модерация участника"
      member={member}
      action={action}
      duration={isKick || mode !== "temporary" ? null : duration}
      minutes={action === "ban" ? "1440" : "60"}
      reason={mode === "disable" ? null : "Например: нарушение правил"}
      busyAction="Применяем..."
      failure="Не удалось применить действие."
      onConfirm={(typed) => {
        const [act, sanction] = voiceSanctionOf(action, mode, typed);
        return moderate(act, guildId, member.id, sanction);
      }}
      onDone={onDone}
      onClose={onClose}
    >
      {!isKick && (
        <ChoiceField
          label="Режим"
          options={action === "ban" ? MODES.slice(0, 2) : MODES}
          value={mode}
          onChoose={setMode}
        />
      )}
    </ModerationForm>
  );
}

function isBlocked(
  action: VoiceModerationAction,
  { mutedUntil, deafenedUntil }: GuildMember,
): boolean {
  // Bans and kicks never count as blocked. For a ban this matters, since "disable" isn't among the
  // modes it offers.
  if (action === "deafen") return Boolean(deafenedUntil);
  return (action === "voice-mic" || action === "chat-lock") && Boolean(mutedUntil);
}
