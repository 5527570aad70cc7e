/*
 * Holds the guild's upgrades with their words and default prices, and the categories they are
 * shown under. storeProducts lays the service's offers over these defaults, asks each product's
 * rules what the guild's capabilities mean for it, and sorts it into a category by its item.
 * Nothing is stored: the same offers and capabilities give an equal list.
 */
import type { GuildStoreState, StoreOffer } from "../../core/records";
import type { GuildCapabilities } from "../guildCapabilities";

type Category = "achievements" | "stickers" | "voice" | "identity";
export type ShownCategory = Category | "all";

/** Something that makes the guild better, as it is offered now. */
export interface Product {
  /** What is bought. */
  readonly item: string;
  readonly category: Category;
  readonly title: string;
  readonly description: string;
  readonly badge: string;
  readonly price: number;
  /** There is no more of it to buy. */
  readonly isHeld: boolean;
  /** Not all of it would be given. */
  readonly isTooMuch: boolean;
}

/**
 * The fixed part of a product. The two rules are functions here and become booleans in
 * storeProducts; a product without one gets false, so "stickers.plus5" is never held and can be
 * bought again.
 */
interface ProductWords extends Pick<Product, "item" | "title" | "price" | "description" | "badge"> {
  isHeld?: (held: GuildCapabilities) => boolean;
  isTooMuch?: (held: GuildCapabilities) => boolean;
}

const MOST_IN_VOICE = 20;
/**
 * Reaching the limit counts as held for both voice products: at 20 they read as bought, at 15 they
 * don't.
 */
const isVoiceFull = ({ voiceLimit }: GuildCapabilities): boolean => voiceLimit >= MOST_IN_VOICE;

/** The catalogue of the service may name and price them otherwise. */
const PRODUCTS: readonly ProductWords[] = [
  {
    item: "achievements.unlock",
    title: "Доступ к достижениям",
    price: 50,
    description: "Открывает раздел достижений и базовый лимит 5 достижений.",
    badge: "База",
    // An unlock is judged by what the guild can do now, not by a record of the purchase.
    isHeld: ({ hasAchievements }) => hasAchievements,
  },
  {
    item: "achievements.plus5",
    title: "Достижения +5",
    price: 50,
    description: "Увеличивает общий лимит достижений на 5.",
    badge: "+5",
  },
  {
    item: "achievements.plus10",
    title: "Достижения +10",
    price: 100,
    description: "Увеличивает общий лимит достижений на 10.",
    badge: "+10",
  },
  {
    item: "stickers.plus5",
    title: "Стикеры +5",
    price: 50,
    description: "Добавляет 5 слотов для стикеров сервера.",
    badge: "+5",
  },
  {
    item: "stickers.plus10",
    title: "Стикеры +10",
    price: 100,
    description: "Добавляет 10 слотов для стикеров сервера.",
    badge: "+10",
  },
  {
    item: "voice.plus5",
    title: "Голос +5",
    price: 50,
    description: "Увеличивает лимит участников голосового канала на 5.",
    badge: "+5",
    isHeld: isVoiceFull,
  },
  {
    item: "voice.plus10",
    title: "Голос +10",
    price: 100,
    description: "Увеличивает лимит участников голосового канала на 10 (максимум 20).",
    badge: "+10",
    isHeld: isVoiceFull,
    // At 10 the sum is exactly 20 and the product stays open; at 15 it would be 25, so it closes
    // although it isn't held yet.
    isTooMuch: ({ voiceLimit }) => voiceLimit + 10 > MOST_IN_VOICE,
  },
  {
    item: "tags.unlock",
    title: "Доступ к тэгам сервера",
    price: 100,
    description: "Открывает настройку тега сервера в разделе «Основные».",
    badge: "Тэги",
    isHeld: ({ hasTags }) => hasTags,
  },
  {
    item: "avatarGif.unlock",
    title: "GIF-аватар сервера",
    price: 100,
    description:
      "Открывает загрузку GIF-аватара сервера. GIF-шапка сервера по-прежнему недоступна.",
    badge: "GIF",
    isHeld: ({ hasGifAvatar }) => hasGifAvatar,
  },
];

/**
 * A looser view of the catalogue, by family and then kind, so that both can be looked up by
 * string. Each field of an offer may be missing, which is why every one has a fallback below.
 */
type Catalogue = Readonly<Record<string, Readonly<Record<string, Partial<StoreOffer>>>>>;

export function storeProducts(shop: GuildStoreState | null, held: GuildCapabilities): Product[] {
  const catalogue = shop?.catalog as unknown as Catalogue | undefined;
  // The rules are taken out first, so that `words` carries no functions into the product. The
  // fields after the spread replace the defaults; title, description and badge stay as written
  // above.
  return PRODUCTS.map(({ isHeld, isTooMuch, ...words }) => {
    // "voice.plus5" becomes "voice" and "plus5" and is looked up as catalogue.voice.plus5. The
    // cast relies on each item above having a dot.
    const [family, kind] = words.item.split(".") as [string, string];
    const offer = catalogue?.[family]?.[kind];
    // An empty item falls back to the default, while a price of 0 is kept as a price. The result
    // is what gets bought, what finds the picture and category, and the React key, so no two
    // products may share it.
    const item = String(offer?.item || words.item);
    return {
      ...words,
      item,
      price: Number(offer?.price ?? words.price),
      isHeld: isHeld?.(held) ?? false,
      isTooMuch: isTooMuch?.(held) ?? false,
      category: categoryOf(item),
    };
  });
}

const FAMILIES = ["achievements", "stickers", "voice"] as const;

function categoryOf(item: string): Category {
  // The dot is part of the match, so a family must be the whole first word. "stickers.plus5" goes
  // to "stickers"; "tags.unlock" and "avatarGif.unlock" match no family and land in "identity".
  return FAMILIES.find((family) => item.startsWith(`${family}.`)) ?? "identity";
}

/**
 * The order is that of the tabs, and the first entry is open at the start. The type doesn't demand
 * an entry for every category: one left out would have no tab, and its products would show only
 * under "all".
 */
export const STORE_PRODUCT_CATEGORIES: readonly {
  readonly key: ShownCategory;
  readonly label: string;
  /** Above the products. */
  readonly title: string;
  readonly description: string;
}[] = [
  {
    key: "all",
    label: "Все товары",
    title: "Все товары",
    description: "Каталог улучшений сервера по всем направлениям.",
  },
  {
    key: "achievements",
    label: "Достижения",
    title: "Достижения",
    description: "Открытие и расширение лимитов достижений для сервера.",
  },
  {
    key: "stickers",
    label: "Стикеры",
    title: "Стикеры",
    description: "Увеличение количества слотов под серверные стикеры.",
  },
  {
    key: "voice",
    label: "Голос",
    title: "Голосовые лимиты",
    description: "Больше участников в голосовых каналах сервера.",
  },
  {
    key: "identity",
    label: "Оформление",
    title: "Оформление сервера",
    description: "Теги и GIF-аватар сервера для более заметного вида.",
  },
];
