/*
 * Asks the owner to confirm the purchase of PRO and names its price beforehand. It shares the pro
 * store with ProCard: ask opens it there, and confirm or close takes it away again.
 */
import { useStore } from "zustand";
import { formatCoins } from "../../core/amounts";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { guildProOf } from "./guildPro";

export function ProQuestion() {
  const { isAsked, busy, error, confirm, close } = useStore(useServerSettings().pro);
  const isOwner = useRights((rights) => rights.isOwner);
  const guild = useOpenGuild((page) => page.guild);
  // The hooks stand above this return because React needs them to run in the same order on every
  // render, asked or not.
  if (!isAsked) return null;
  const { action, hadPro, cost } = guildProOf(guild);
  return (
    <ConfirmDialog
      title={action}
      action="Подтвердить"
      isFinal={false}
      busy={busy}
      error={error}
      disabled={!isOwner}
      onConfirm={confirm}
      onClose={close}
    >
      Если у владельца активен PRO аккаунт, продление пройдет без списания Coins. Иначе стоимость{" "}
      {hadPro ? "продления" : "активации"}: {formatCoins(cost)}.
    </ConfirmDialog>
  );
}
