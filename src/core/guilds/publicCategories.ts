import type { PublicCategory } from "../records";

/** What a public guild may be about, in the order in which it is offered. */
export const PUBLIC_CATEGORY_OPTIONS: readonly { key: PublicCategory; label: string }[] = [
  { key: "games", label: "Игры" },
  { key: "community", label: "Сообщество" },
  { key: "education", label: "Образование" },
  { key: "entertainment", label: "Развлечения" },
  { key: "music", label: "Музыка" },
  { key: "creative", label: "Творчество" },
  { key: "tech", label: "Технологии" },
  { key: "other", label: "Другое" },
];
