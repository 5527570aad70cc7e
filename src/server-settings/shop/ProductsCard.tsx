/*
 * Shows the guild's upgrades under tabs of categories. The offers and the guild's capabilities go
 * through storeProducts on each render, and the result is filtered once for the number on every
 * tab and once more for the list below. The chosen category is the only state kept here; it starts
 * anew when the card is mounted again.
 */
import { useState } from "react";
import { useStore } from "zustand";
import { formatCoins } from "../../core/amounts";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { wheelSideways } from "../../ui/wheelSideways";
import { RightsNote } from "../RightsNote";
import { useCapabilities, useRights, useServerSettings } from "../serverSettings";
import { BuyButton } from "./BuyButton";
import { productPictureOf } from "./productPictures";
import { STORE_PRODUCT_CATEGORIES, storeProducts } from "./products";
import type { Product } from "./products";

export function ProductsCard() {
  // Null until offers have been read; storeProducts then falls back to its own items and prices,
  // so the list is not empty meanwhile.
  const offers = useStore(useServerSettings().shop.offers, (reading) => reading.value);
  const isOwner = useRights((rights) => rights.isOwner);
  const products = storeProducts(offers, useCapabilities());
  // Holds the entry itself, not its key. The tabs compare it by identity, which works because each
  // choice is an element of this same constant list. The first entry is the one open at the start.
  const [chosen, choose] = useState(STORE_PRODUCT_CATEGORIES[0]!);
  // "all" is no product's category, so it needs its own branch; filtering by it would give
  // nothing. The others match exactly: "voice" gives the +5 and +10 products, hence 2 on its tab,
  // as long as the service keeps their item names.
  const productsOf = ({ key }: typeof chosen): readonly Product[] =>
    key === "all" ? products : products.filter(({ category }) => category === key);
  const shown = productsOf(chosen);
  return (
    <SettingsCard
      title="Покупки"
      note="Каталог улучшений сервера по категориям с предпросмотром товаров."
    >
      {!isOwner && <RightsNote>Покупать улучшения может только владелец сервера.</RightsNote>}
      <div ref={wheelSideways} className="tabs">
        {STORE_PRODUCT_CATEGORIES.map((category) => (
          <button
            key={category.key}
            type="button"
            className={`tab ${category === chosen ? "is-active" : ""}`}
            aria-pressed={category === chosen}
            onClick={() => choose(category)}
          >
            {category.label}
            <span className="server-tab-count tabular">{productsOf(category).length}</span>
          </button>
        ))}
      </div>
      <div>
        <h4>{chosen.title}</h4>
        <p className="caption">{chosen.description}</p>
      </div>
      {shown.length === 0 ? (
        <p className="list-state">В этой категории пока нет товаров.</p>
      ) : (
        <ul className="server-products">
          {shown.map((product) => (
            <ProductCard key={product.item} product={product} />
          ))}
        </ul>
      )}
    </SettingsCard>
  );
}

function ProductCard({ product }: { product: Product }) {
  const { item, title, description, badge, category, price, isHeld, isTooMuch } = product;
  // The pill shows the product's own category even under the "all" tab. Every category that
  // storeProducts gives has an entry in the list, so the last word serves only for one added
  // without it.
  const label = STORE_PRODUCT_CATEGORIES.find(({ key }) => key === category)?.label ?? "Другое";
  return (
    <li className="raised server-product">
      <div className="server-product-picture">
        <img src={productPictureOf(item)} alt={title} loading="lazy" />
        <span className="server-product-badge">{badge}</span>
      </div>
      <div className="server-product-words">
        <h5>{title}</h5>
        <span className="server-pill">{label}</span>
        <p className="caption">{description}</p>
      </div>
      <div className="server-price">
        <b className="tabular">{formatCoins(price)}</b>
        <BuyButton item={item} name={title} isHeld={isHeld} isClosed={isTooMuch} />
      </div>
    </li>
  );
}
