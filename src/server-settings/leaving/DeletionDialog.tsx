/*
 * Shows the deletion question for as long as the store has it asked, and leaves the answer to the
 * store's `confirm`.
 */
import { useStore } from "zustand";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { useOpenGuild, useServerSettings } from "../serverSettings";

export function DeletionDialog() {
  const { isAsked, busy, error, confirm, close } = useStore(useServerSettings().deletion);
  // Empty without a guild; the placeholder then falls back to a general word, and `confirm`
  // accepts no answer.
  const name = useOpenGuild(({ guild }) => guild?.name ?? "");
  if (!isAsked) return null;
  return (
    <ConfirmDialog
      title="Удалить сервер"
      action="Удалить"
      busyAction="Удаляем..."
      field={{ placeholder: name || "Название сервера", expected: name }}
      busy={busy}
      error={error}
      onConfirm={confirm}
      onClose={close}
    >
      Это действие необратимо. Введите название сервера, чтобы подтвердить удаление.
    </ConfirmDialog>
  );
}
