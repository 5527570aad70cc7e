/*
 * Lists the choices for who sees the last visit and who may invite, with their labels. A stored
 * invite policy is looked up in INVITE_OPTIONS too, and reads as "friends" when its key isn't
 * there.
 */
import type { LastSeenVisibility } from "../../core/records";
import type { Choice } from "../../ui/forms/ChoiceField";

export const LAST_SEEN_OPTIONS: readonly Choice<LastSeenVisibility>[] = [
  { key: "datetime", label: "Показывать дату и время" },
  { key: "date", label: "Показывать только дату" },
  { key: "hidden", label: "Не показывать (будет «недавно»)" },
];

export type InvitePolicy = "all" | "friends" | "none";

export const INVITE_OPTIONS: readonly Choice<InvitePolicy>[] = [
  { key: "all", label: "Все пользователи" },
  { key: "friends", label: "Только друзья" },
  { key: "none", label: "Никто" },
];
