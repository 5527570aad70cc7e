import { listenTo } from "../gateway/listenTo";
import { guildImageOf, toId } from "../recordFields";
import type { Guild, Id } from "../records";
import { uniqueId } from "../uniqueId";
import type { NoticeDependencies } from "./raiseNotice";
import type { SystemNotificationPayload } from "./notification";
import { SYSTEM_SECTION_PATHS } from "./systemNotices";

interface AccountEvent {
  /** Missing: the signed-in user. */
  userId?: Id | null;
}
interface BalanceEvent extends AccountEvent {
  amount?: number | null;
  reason?: string | null;
}
interface AwardEvent extends AccountEvent {
  scope?: string | null;
  achievement?: {
    key?: string | null;
    id?: Id | null;
    title?: string | null;
    icon?: string | null;
  } | null;
  guild?: Pick<Guild, "id" | "name" | "image" | "avatar"> | null;
}
interface ExperienceEvent extends AccountEvent {
  experienceLevel?: number | null;
}

/** Notices about received money and Coins, achievements and new levels. */
export function followAccount(dependencies: NoticeDependencies): () => void {
  const { notices, userId } = dependencies;
  const push = (notice: SystemNotificationPayload) =>
    notices.getState().pushSystemNotification(notice);

  const own =
    <E extends AccountEvent>(take: (event: E) => void) =>
    (event: E | undefined): void => {
      if (event && (event.userId == null || toId(event.userId) === userId)) {
        take(event);
      }
    };

  function onWallet({ amount }: BalanceEvent): void {
    if (!(Number(amount) > 0)) return;
    push({
      title: "Баланс пополнен",
      text: `На счет зачислено ${Number(amount)}.`,
      actionPath: SYSTEM_SECTION_PATHS.payments,
      collapseKey: "wallet:topup",
      category: "wallet",
    });
  }

  function onCoins(event: BalanceEvent): void {
    const amount = Number(event.amount);
    const reason = event.reason?.trim();
    // These Coins come with a new level, which has a notice of its own.
    if (!(amount > 0) || reason === "progression-reward") return;
    push({
      title: "Начислены COINS",
      text: `Баланс COINS увеличен на ${amount}.`,
      actionPath: SYSTEM_SECTION_PATHS.progression,
      collapseKey: `coins:${reason || "credit"}`,
      category: "coins",
    });
  }

  function onAward({ achievement, guild, ...event }: AwardEvent): void {
    const scope = event.scope?.trim().toLowerCase() || "app";
    const title = achievement?.title || "Новое достижение";
    const ofGuild = scope === "guild";
    const guildId = toId(guild?.id);
    push({
      title: ofGuild ? "Новое достижение на сервере" : "Получено достижение",
      text: ofGuild ? `${title} · ${guild?.name || "Сервер"}` : title,
      actionPath:
        ofGuild && guildId !== null ? `/guilds/${guildId}` : SYSTEM_SECTION_PATHS.achievements,
      collapseKey: `achievement:${scope}:${achievement?.key || achievement?.id || achievement?.title || uniqueId()}`,
      avatar: guild && guildImageOf(guild),
      label: achievement?.icon || achievement?.title || "A",
      category: "achievement",
    });
  }

  const levels = followLevel(dependencies);
  function onExperience({ experienceLevel }: ExperienceEvent): void {
    const level = Number(experienceLevel);
    if (!(level > 0) || !levels.rise(level)) return;
    push({
      title: `Новый уровень ${level}`,
      text: "Ваш прогресс обновлен. Откройте уровни и магазин, чтобы посмотреть награды.",
      actionPath: SYSTEM_SECTION_PATHS.progression,
      collapseKey: `level:${level}`,
      label: String(level),
      category: "level",
    });
  }

  const endListening = listenTo(dependencies.gateway, {
    "wallet.updated": own(onWallet),
    "coins.updated": own(onCoins),
    "user.achievement.awarded": own(onAward),
    "user.xp.updated": own(onExperience),
  });
  return () => {
    endListening();
    levels.end();
  };
}

/**
 * Remembers the level from before an event. The session hears the same event, perhaps earlier, and holds
 * the new level by then.
 */
function followLevel({ session }: NoticeDependencies) {
  const levelInSession = (): number => session.getState().user?.experienceLevel || 0;
  let seen = levelInSession();
  let known = seen;

  const end = session.subscribe(() => {
    const level = levelInSession();
    if (level === seen) return;
    seen = level;
    // Runs after all listeners of the event.
    queueMicrotask(() => (known = level));
  });

  return {
    /** Stores the new level and tells whether it is higher than the one before. */
    rise(level: number): boolean {
      const before = known;
      known = level;
      return before > 0 && level > before;
    },
    end,
  };
}
