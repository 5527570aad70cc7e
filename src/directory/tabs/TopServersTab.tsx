/*
 * Shows public guilds under controls for mode, category, metric, order and search. Each control
 * except the search makes the choice store load the list again; the search only narrows down what
 * has been read. The cards come from shownTopGuilds, which filters and sorts at each render, so a
 * new order is seen before the service has answered. A press on a card joins through the directory
 * store and then opens the guild's page.
 */
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import { PUBLIC_CATEGORY_OPTIONS } from "../../core/guilds/publicCategories";
import type { Id } from "../../core/records";
import { SearchField } from "../../ui/SearchField";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { Tabs } from "../../ui/Tabs";
import { wheelSideways } from "../../ui/wheelSideways";
import { ServerCard } from "../ServerCard";
import { shownTopGuilds } from "../topGuilds";
import type { TopGuilds, TopMetric, TopSort } from "../topGuilds";
import type { TabProps } from "./MyServersTab";

/** Public guilds; a press on one enters it. */
export function TopServersTab({ directory }: TabProps) {
  // Subscribed to the whole directory, since joiningId and joinError change during a join: the one
  // marks its card as busy, the other fills the error line.
  const { lists, banners, joiningId, joinError, join } = useStore(directory);
  const choice = useStore(lists.top.choice);
  const list = useStore(lists.top.list);
  // Emptiness is judged by this filtered list, not by the one that was read, so a search without
  // matches shows the empty text even when guilds have been loaded.
  const shown = shownTopGuilds(list.value, choice);
  const navigate = useNavigate();

  async function enter(guildId: Id): Promise<void> {
    // The page changes only after the join has succeeded; otherwise the user stays on this tab.
    if (await join(guildId)) await navigate(`/guilds/${guildId}`);
  }

  return (
    <>
      <TopControls top={lists.top} />
      <ErrorText>{joinError}</ErrorText>
      <ListState
        {...list}
        onRetry={list.reload}
        isEmpty={shown.length === 0}
        empty={
          choice.search.trim()
            ? "По вашему запросу серверы не найдены."
            : "Публичных серверов пока нет."
        }
      >
        <div className="directory-grid">
          {shown.map((guild) => (
            <ServerCard
              key={guild.id}
              guild={guild}
              banners={banners}
              busy={guild.id === joiningId}
              onClick={() => void enter(guild.id)}
            />
          ))}
        </div>
      </ListState>
    </>
  );
}

const MODES = [
  { key: "category", label: "Топ по категориям" },
  { key: "top100", label: "Топ 100" },
] as const;

/**
 * The words for each order depend on the metric, so the select takes both labels from the chosen
 * metric's row: with coins, desc reads "Больше всего Coins".
 */
const ORDERS: Record<TopMetric, Record<TopSort, string>> = {
  members: { desc: "Больше всего участников", asc: "Меньше всего участников" },
  coins: { desc: "Больше всего Coins", asc: "Меньше всего Coins" },
};

function TopControls({ top }: { top: TopGuilds }) {
  // choose takes a partial choice, so each control passes its own field and the rest keep their
  // values. Going to top100 therefore keeps the category for the way back, though queryOf leaves
  // it out of the request meanwhile.
  const { mode, category, metric, sort, search, choose, setSearch } = useStore(top.choice);
  return (
    <div className="directory-controls">
      <Tabs label="Топ" tabs={MODES} active={mode} onChoose={(next) => choose({ mode: next })} />
      {mode === "category" && (
        <fieldset ref={wheelSideways} className="directory-categories" aria-label="Категория">
          {PUBLIC_CATEGORY_OPTIONS.map(({ key, label }) => (
            <button
              key={key}
              type="button"
              className="directory-category"
              aria-pressed={key === category}
              onClick={() => choose({ category: key })}
            >
              {label}
            </button>
          ))}
        </fieldset>
      )}
      <SearchField label="Поиск сервера в топе..." value={search} onSearch={setSearch} />
      <select
        aria-label="Метрика"
        value={metric}
        onChange={({ target }) => choose({ metric: target.value as TopMetric })}
      >
        <option value="members">Метрика: участники</option>
        <option value="coins">Метрика: Coins</option>
      </select>
      <select
        aria-label="Порядок"
        value={sort}
        onChange={({ target }) => choose({ sort: target.value as TopSort })}
      >
        <option value="desc">{ORDERS[metric].desc}</option>
        <option value="asc">{ORDERS[metric].asc}</option>
      </select>
    </div>
  );
}
