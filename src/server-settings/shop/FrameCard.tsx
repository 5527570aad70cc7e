/*
 * Shows one avatar frame on offer, with a preview on the guild's own avatar, its words and its
 * price. The guild's capabilities decide which button stands beside the price: BuyButton while the
 * frame isn't owned, WearButton once it is. Both buttons act through the shop of the settings and
 * read its running steps, so the card holds no state of its own.
 */
import type { CSSProperties } from "react";
import { useStore } from "zustand";
import { formatCoins } from "../../core/amounts";
import type { GuildStoreState } from "../../core/records";
import { GuildAvatar } from "../../ui/GuildAvatar";
import { pressOnce } from "../../ui/pressOnce";
import { useCapabilities, useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { BuyButton } from "./BuyButton";
import { frameLookOf } from "./frameLooks";

/**
 * Stands in only when the offer has no price; a price of 0 is kept, because `??` replaces null and
 * undefined alone. The note above the frames in ShopTab names 100 Coins too, so a new value
 * belongs in both places.
 */
const FRAME_PRICE = 100;

type FrameOffer = GuildStoreState["catalog"]["avatarFrames"][number];

export function FrameCard({ frame }: { frame: FrameOffer }) {
  const { key, item, price, preview } = frame;
  // The preview spreads this record into a new object with `avatarFrame` replaced, so the avatar
  // wears the offered frame while the stored guild stays as it is.
  const guild = useOpenGuild((page) => page.guild);
  const { ownedFrames, activeFrame } = useCapabilities();
  const { emoji, subtitle, description } = frameLookOf(key);
  // An empty name falls back to the key as well, which `??` would not do. The item sent by the buy
  // button is handled alike: without one it becomes "frame." and the key, as in "frame.neonPulse".
  const name = frame.name || key;
  const isOwned = ownedFrames.includes(key);
  const isActive = activeFrame === key;
  // The cast is needed because CSSProperties has no custom properties. Without a preview no style
  // is set, and the stylesheet alone decides.
  const style = preview ? ({ "--frame-preview": preview } as CSSProperties) : undefined;
  return (
    <li className={`raised server-frame ${isActive ? "is-active" : ""}`}>
      <div className="server-frame-preview" style={style}>
        <span aria-hidden className="server-frame-emoji">
          {emoji}
        </span>
        <GuildAvatar guild={{ ...guild, avatarFrame: key }} />
        <span className={`server-frame-state ${isOwned ? "is-owned" : ""}`}>
          {isOwned ? "Куплено" : "Не куплено"}
        </span>
      </div>
      <div className="server-product-words">
        <h4>{name}</h4>
        <p className="server-frame-subtitle">{subtitle}</p>
        <p className="caption">{description}</p>
      </div>
      <div className="server-price">
        <b className="tabular">{formatCoins(price ?? FRAME_PRICE)}</b>
        {isOwned ? (
          <WearButton frame={key} name={name} isWorn={isActive} />
        ) : (
          <BuyButton item={item || `frame.${key}`} name={name} />
        )}
      </div>
    </li>
  );
}

interface WearProps {
  frame: FrameOffer["key"];
  name: string;
  isWorn: boolean;
}

/**
 * Turns an owned frame on or off: it asks the shop for the opposite of `isWorn`. The word changes
 * only when the capabilities report another active frame, not at the press itself.
 */
function WearButton({ frame, name, isWorn }: WearProps) {
  const { shop } = useServerSettings();
  // The "wear " prefix keeps this step apart from purchases, which are in the same set under their
  // bare item.
  const isBusy = useStore(shop.steps, ({ running }) => running.has(`wear ${frame}`));
  const isOwner = useRights((rights) => rights.isOwner);
  const idleWord = isWorn ? "Отключить" : "Включить";
  const word = isBusy ? "Применяем..." : idleWord;
  return (
    <button
      type="button"
      className="btn-ghost btn-small"
      aria-label={`${word}: ${name}`}
      disabled={!isOwner}
      {...pressOnce(() => void shop.wearFrame(frame, !isWorn), isBusy)}
    >
      {word}
    </button>
  );
}
