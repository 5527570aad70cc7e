/*
 * Derives a store of writing rights from the store of guild gates and keeps it in step.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { WritingRights } from "../../messages/chatKind";
import type { GuildGates } from "../page/guildGates";

const OPEN: WritingRights = {
  canWrite: true,
  placeholder: "Написать сообщение...",
  hint: null,
};
const CLOSED: WritingRights = {
  canWrite: false,
  placeholder: "Нет прав для отправки сообщений",
  hint: "Недостаточно прав для отправки сообщений в этом канале.",
};
const SYSTEM: WritingRights = {
  canWrite: false,
  placeholder: "Системный канал доступен только для уведомлений",
  hint: "В системный канал нельзя писать вручную.",
};

function writingRights({ isSystemChannel, canSendMessages }: GuildGates): WritingRights {
  // Checked before the right to send, so a system channel stays closed even to somebody who may
  // write elsewhere.
  if (isSystemChannel) return SYSTEM;
  return canSendMessages ? OPEN : CLOSED;
}

/** Whether the open channel can be written in, and what its composer says of that. */
export function createWritingRights(gates: StoreApi<GuildGates>): StoreApi<WritingRights> {
  // The first value is computed here because subscribe reports only later changes.
  const rights = createStore(() => writingRights(gates.getState()));
  // setState merges, and as each constant carries all three fields, nothing of the former case
  // remains.
  gates.subscribe((changed) => rights.setState(writingRights(changed)));
  return rights;
}
