/*
 * Puts together the shop's tab: a summary of what the guild has, the upgrades, the avatar frames
 * and the outcome of the last steps. Nothing is passed between the cards; each reads the shared
 * settings by itself. Purchases and frame changes run through the same shop, so the one
 * StepOutcome at the end serves both cards.
 */
import { useStore } from "zustand";
import { formatCoins } from "../../core/amounts";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { useShownReading } from "../../ui/useShownReading";
import { useCapabilities, useServerSettings } from "../serverSettings";
import { StepOutcome } from "../StepOutcome";
import { FrameCard } from "./FrameCard";
import { ProductsCard } from "./ProductsCard";
import "../banner.css";
import "./shop.css";

/** What the guild can buy with its own Coins. */
export function ShopTab() {
  const { shop } = useServerSettings();
  // The cards below subscribe to this same store of offers.
  useShownReading(shop.offers);
  return (
    <>
      <SummaryCard />
      <ProductsCard />
      <FramesCard />
      <StepOutcome steps={shop.steps} />
    </>
  );
}

function SummaryCard() {
  const held = useCapabilities();
  // A negative balance shows as 0, so -20 coins read as 0 here. The limit of achievements gives
  // way to "Закрыто" until they are unlocked, whatever number is held. The labels are also the
  // React keys and must differ from each other.
  const figures = [
    ["Баланс сервера", formatCoins(Math.max(0, held.coins))],
    ["Лимит достижений", held.hasAchievements ? held.achievementLimit : "Закрыто"],
    ["Лимит стикеров", held.stickerLimit],
    ["Голосовой лимит", held.voiceLimit],
    ["Теги сервера", held.hasTags ? "Доступны" : "Закрыты"],
  ] as const;
  return (
    <SettingsCard
      title="Магазин сервера"
      note="Улучшения покупаются за Coins и действуют только для этого сервера."
    >
      <div className="server-banner is-shop">
        <div className="grow">
          <h4>Прокачка сервера</h4>
          <p>Покупайте улучшения, чтобы открыть новые возможности для комьюнити.</p>
          <ul>
            <li>💎 Coins</li>
            <li>⚙️ Апгрейды</li>
            <li>✨ Визуал</li>
          </ul>
        </div>
        <div className="server-banner-orbs" aria-hidden>
          <span>🚀</span>
          <span>💎</span>
          <span>🎨</span>
        </div>
      </div>
      <dl className="server-figures">
        {figures.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </SettingsCard>
  );
}

function FramesCard() {
  // Without a selector the card takes the whole reading and renders again at each change of it. It
  // needs the loading and error states too, for ListState, and `load` to try again.
  const { value, loading, error, load } = useStore(useServerSettings().shop.offers);
  // Before the first reply, or when a reply has no frames, this is an empty list. `isEmpty` is
  // then true, and `empty` is null, so no words are given for that case.
  const frames = value?.catalog?.avatarFrames ?? [];
  return (
    <SettingsCard
      title="Рамки аватара сервера"
      note="Покупка рамки стоит 100 Coins. После покупки рамку можно включать и выключать."
    >
      <ListState
        loading={loading}
        error={error}
        onRetry={() => void load()}
        isEmpty={frames.length === 0}
        empty={null}
      >
        <ul className="server-frames">
          {frames.map((frame) => (
            <FrameCard key={frame.key} frame={frame} />
          ))}
        </ul>
      </ListState>
    </SettingsCard>
  );
}
