/*
 * Sets up the shared moderation form for one member and one action: which fields it asks for, what
 * the text says and what is sent. On confirmation the typed values go through sanctionOf into
 * moderate; the form also receives the callbacks for done and close.
 */
import { SERVICE_SILENT } from "../core/api/refusal";
import type { GuildMember, Id } from "../core/records";
import { ModerationForm } from "./members/ModerationForm";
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

interface Props {
  guildId: Id;
  member: GuildMember;
  action: ModerationAction;
  /** Reads the members anew. */
  onDone: () => void;
  onClose: () => void;
}

/** Asks for what a moderator's action needs, and carries it out. */
export function ModerationDialog({ guildId, member, action, onDone, onClose }: Props) {
  // Decides both whether a duration is asked for and what the label says of an empty one. A ban
  // gives "пусто = бесконечно", a mute "пусто = 10"; a kick has no entry, so the form gets null
  // and the label built below goes unused.
  const withoutDuration = WITHOUT_DURATION[action];
  const duration = {
    label: `Длительность (минуты, пусто = ${withoutDuration})`,
    placeholder: "Например: 60",
  };
  // The prefix "un" marks the actions that lift a sanction: unmute and undeafen ask for no reason.
  // A kick asks for a reason but no duration, a ban for both.
  return (
    <ModerationForm
      title="Модерация"
      member={member}
      action={action}
      duration={withoutDuration ? duration : null}
      reason={action.startsWith("un") ? null : "Например: спам"}
      busyAction="Сохраняем..."
      failure="Недостаточно прав."
      // Who is gone can't be sent away again.
      silence={action === "kick" || action === "ban" ? undefined : SERVICE_SILENT}
      onConfirm={(typed) => moderate(action, guildId, member.id, sanctionOf(action, typed))}
      onDone={onDone}
      onClose={onClose}
    >
      <p className="muted">{WHAT_HAPPENS[action]}</p>
    </ModerationForm>
  );
}
