import { useStore } from "zustand";
import { useGuildPage } from "../page/guildPageContext";

/** What the composer says of a channel, in its empty field and below it. */
interface ComposerWords {
  placeholder: string;
  hint: string | null;
}

const OPEN: ComposerWords = { placeholder: "Написать сообщение...", hint: null };
const CLOSED: ComposerWords = {
  placeholder: "Нет прав для отправки сообщений",
  hint: "Недостаточно прав для отправки сообщений в этом канале.",
};
const SYSTEM: ComposerWords = {
  placeholder: "Системный канал доступен только для уведомлений",
  hint: "В системный канал нельзя писать вручную.",
};

export function useComposerWords(): ComposerWords {
  const { guild, gates } = useGuildPage();
  const isSystem = useStore(gates, ({ isSystemChannel }) => isSystemChannel);
  const canSend = useStore(gates, ({ canSendMessages }) => canSendMessages);
  // Whoever sees a channel has a right to that at least: without any they have yet to arrive.
  const isKnown = useStore(guild, ({ channelPermissions }) => channelPermissions.size > 0);
  if (isSystem) return SYSTEM;
  return canSend || !isKnown ? OPEN : CLOSED;
}
