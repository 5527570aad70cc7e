/** The views of the home page, by their word in the address, in the order of their tabs. */
export const HOME_VIEWS = {
  requests: {
    tab: "Заявки",
    title: "Заявки в друзья",
    subtitle: "Входящие и исходящие заявки на добавление в друзья.",
  },
  add: {
    tab: "Добавить",
    title: "Добавить друга",
    subtitle: "Введите никнейм и отправьте заявку в друзья.",
  },
  friends: {
    tab: "Друзья",
    title: "Все друзья",
    subtitle: "Список друзей и быстрый переход в личный диалог.",
  },
  referrals: {
    tab: "Рефералы",
    title: "Рефералы",
    subtitle: "Приглашайте друзей и отслеживайте реферальную статистику.",
  },
  stickers: {
    tab: "Стикеры",
    title: "Стикеры",
    subtitle: "Управление вашими стикер-паками и стикерами.",
  },
} as const;

export type HomeView = keyof typeof HOME_VIEWS;

/** The view that an address names; null when it names none. */
export function homeViewOf(query: URLSearchParams): HomeView | null {
  const view = query.get("view") ?? "";
  return Object.hasOwn(HOME_VIEWS, view) ? (view as HomeView) : null;
}
