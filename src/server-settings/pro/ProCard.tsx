/*
 * Shows how the guild's PRO stands and offers its owner to start or extend it. The wording, dates
 * and price are worked out by guildProOf from the guild's record, while the progress and the last
 * refusal come from the pro store. The button only opens the question; the request goes out when
 * ProQuestion is confirmed.
 */
import { Gem } from "lucide-react";
import { useStore } from "zustand";
import { formatCoins } from "../../core/amounts";
import { formatExactTime } from "../../core/dates";
import { pressOnce } from "../../ui/pressOnce";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ErrorText } from "../../ui/states/ErrorText";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { guildProOf } from "./guildPro";
import "./pro.css";

/** The guild's PRO, in the general tab. */
export function ProCard() {
  const { busy, error, ask } = useStore(useServerSettings().pro);
  // Anyone who sees the card can read it, but only the owner can press the button; others get a
  // sentence that says why.
  const isOwner = useRights((rights) => rights.isOwner);
  const guild = useOpenGuild((page) => page.guild);
  const { isPro, hadPro, expiresAt, remainingDays, cost, action } = guildProOf(guild);
  // Used only while PRO is not active. A guild whose record says nothing of its history counts as
  // having had PRO if it has a readable end date.
  const pastWords = hadPro
    ? "Статус PRO истек. Сервер можно продлить."
    : "Статус PRO не активирован.";
  return (
    <SettingsCard
      title="PRO сервер"
      note="PRO открывает оформление, достижения, пост‑каналы и расширенные лимиты."
    >
      <div className={`server-pro ${isPro ? "is-active" : ""}`}>
        <span className="server-pro-mark">
          <Gem aria-hidden size={24} strokeWidth={1.75} />
        </span>
        <div className="grow">
          <p className="server-pro-status">{isPro ? "Статус PRO активен." : pastWords}</p>
          {expiresAt && (
            <p className="caption tabular">
              Действует до: {formatExactTime(expiresAt) || "Навсегда"}
              {isPro && ` • осталось примерно ${remainingDays} дн.`}
            </p>
          )}
        </div>
        <button type="button" className="btn" disabled={!isOwner} {...pressOnce(ask, busy)}>
          {busy ? "Обновляем..." : action}
        </button>
      </div>
      <p className="caption">
        {!isOwner && "Управление PRO доступно только владельцу сервера. "}
        Если у владельца активен PRO аккаунта, продление идет без списания Coins. Иначе стоимость
        действия: {formatCoins(cost)}.
      </p>
      <ErrorText>{error}</ErrorText>
    </SettingsCard>
  );
}
