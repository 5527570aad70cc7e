/*
 * Lays out the achievements page: a banner with figures and a row of themes for everybody, then
 * either the working list or a card that tells how to get access. The guild's capabilities decide
 * between the two, and inside the list the right to manage the guild decides whether the creation
 * form and the card controls appear. The list, the form and the running steps come from one shared
 * settings object, so what the form creates shows up in the list and in the banner's count without
 * being passed between components.
 */
import { useStore } from "zustand";
import { memberCountOf } from "../../core/recordFields";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { useShownReading } from "../../ui/useShownReading";
import { knownCount } from "../knownCount";
import { RightsNote } from "../RightsNote";
import { useCapabilities, useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { StepOutcome } from "../StepOutcome";
import { AchievementCard } from "./AchievementCard";
import { NewAchievement } from "./NewAchievement";
import "../banner.css";
import "./achievements.css";

/**
 * Emoji, title and text by position. The title is also the React key, so two themes must not share
 * one.
 */
const THEMES = [
  ["🎯", "Активность", "сообщения, ивенты, участие"],
  ["🎤", "Голосовые", "созвоны, поддержка, встречи"],
  ["🛡️", "Комьюнити", "помощь, наставничество"],
] as const;

/**
 * Same order of parts as the themes, and titles must differ here too. These are plain text:
 * nothing in the row fills in the creation form.
 */
const IDEAS = [
  ["🎙️", "Голосовой лидер", "10 часов в голосовых"],
  ["💬", "Сердце чата", "100 сообщений за неделю"],
  ["🧭", "Герой поддержки", "Помощь новичкам"],
] as const;

/** What the guild honours its members with. */
export function AchievementsTab() {
  const { hasAchievements } = useCapabilities();
  return (
    <>
      <Banner />
      <ul className="server-themes">
        {THEMES.map(([emoji, title, text]) => (
          <li key={title}>
            <span aria-hidden>{emoji}</span>
            <div>
              <b>{title}</b>
              <p className="caption">{text}</p>
            </div>
          </li>
        ))}
      </ul>
      {hasAchievements ? <Achievements /> : <LockedCard />}
    </>
  );
}

function Banner() {
  const { hasAchievements } = useCapabilities();
  const count = useStore(useServerSettings().achievements.list, knownCount);
  // The loaded members are counted once their state is "known"; until then the count in the guild
  // record stands in, and "…" if that has none. Because of ??, a count of 0 is still shown as 0.
  const memberCount = useOpenGuild(({ members, membersState, guild }) =>
    membersState === "known" ? members.length : (memberCountOf(guild) ?? "…"),
  );
  // Without access the count is 0, whatever the list's store holds. The label serves as the key
  // below, so it has to be unique.
  const figures = [
    ["Достижений", hasAchievements ? count : 0],
    ["Участников", memberCount],
    ["Статус", hasAchievements ? "Открыт" : "Закрыт"],
  ] as const;
  return (
    <section className="server-banner is-achievements" aria-label="Достижения сервера">
      <div className="grow">
        <h3>Достижения сервера</h3>
        <p>
          Создавайте уникальные награды, мотивируйте участников и собирайте легенды вашего сервера.
        </p>
        <dl>
          {figures.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </div>
      <span className="server-banner-emblem" aria-hidden>
        🏆
      </span>
    </section>
  );
}

/**
 * Stands in place of the list while the guild has no access. The number of achievements named in
 * the text is fixed, while the limit in the last line comes from the capabilities, so changing one
 * leaves the other as it was.
 */
function LockedCard() {
  const { achievementLimit } = useCapabilities();
  const isOwner = useRights((rights) => rights.isOwner);
  return (
    <SettingsCard title="Доступ к достижениям не куплен">
      <p>
        Откройте доступ во вкладке <b>«Магазин»</b>. После покупки будет доступно 5 достижений,
        затем лимит можно расширять.
      </p>
      {!isOwner && <p>Покупку улучшений может сделать только владелец сервера.</p>}
      <p className="caption tabular">Текущий лимит: {achievementLimit}</p>
    </SettingsCard>
  );
}

/**
 * Mounted only with access, so the reading is not put on show for a guild that has none. Whoever
 * may not manage the guild still gets the whole list, with a note in place of the controls.
 */
function Achievements() {
  const { list, steps } = useServerSettings().achievements;
  // The reading belongs to the settings object and outlives this component; the same load serves
  // as the retry after an error.
  const { value, loading, error, load } = useShownReading(list);
  const canManage = useRights((rights) => rights.canManageGuild);
  return (
    <>
      {!canManage && <RightsNote>У вас нет прав для управления достижениями сервера.</RightsNote>}
      <div className="server-achievement-columns">
        <SettingsCard
          title="Список достижений"
          note="Управляйте наградами и выдавайте их участникам."
        >
          <ListState
            loading={loading}
            error={error}
            onRetry={() => void load()}
            isEmpty={value.length === 0}
            empty="Пока нет достижений."
          >
            <ul className="server-achievements" tabIndex={-1}>
              {value.map((achievement) => (
                <AchievementCard key={achievement.id} achievement={achievement} />
              ))}
            </ul>
          </ListState>
        </SettingsCard>
        <div>
          {canManage && <NewAchievement />}
          <IdeasCard />
        </div>
      </div>
      <StepOutcome steps={steps} />
    </>
  );
}

function IdeasCard() {
  return (
    <SettingsCard title="Идеи для наград" note="Хотите быстрый старт? Вот несколько направлений:">
      <ul className="server-ideas">
        {IDEAS.map(([emoji, title, text]) => (
          <li key={title}>
            <span aria-hidden>{emoji}</span>
            <div>
              <b>{title}</b>
              <p>{text}</p>
              <p className="caption">Настраивается вручную</p>
            </div>
          </li>
        ))}
      </ul>
    </SettingsCard>
  );
}
