/*
 * Picks the composer's placeholder and hint from the guild's gates. A system channel comes first,
 * whatever the right to send; after that canSendMessages decides.
 */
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
  const { gates } = useGuildPage();
  // Returns one of three constants, so the selector's result changes only when the case does.
  return useStore(gates, ({ isSystemChannel, canSendMessages }) =>
    isSystemChannel ? SYSTEM : canSendMessages ? OPEN : CLOSED,
  );
}
