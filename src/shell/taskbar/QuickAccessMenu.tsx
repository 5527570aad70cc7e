/*
 * Draws the popup in which pins are added and removed, as one of two views: the current pins with
 * a button for each kind, or the searchable candidates of one kind. Which view is open is state of
 * the menu itself, while the pins and the list of servers live in the store passed to both views,
 * so a pin added in one is there when the other is drawn. Opening a candidate view starts the load
 * of its kind. The views write no storage themselves: they call the store's pin and unpin, which
 * do it.
 */
import { ArrowLeft, MessagesSquare, Server } from "lucide-react";
import { useState } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { SearchField } from "../../ui/SearchField";
import { ListState } from "../../ui/states/ListState";
import { takeFocus } from "../../ui/usePopup";
import { freshPin, matchingCandidates } from "./quickAccessCandidates";
import { KIND_NAMES } from "./quickAccessPin";
import type { QuickAccessKind } from "./quickAccessPin";
import type { QuickAccessState } from "./quickAccessStore";
import { useQuickAccessCandidates } from "./useQuickAccessCandidates";

interface MenuProps {
  store: StoreApi<QuickAccessState>;
}

/**
 * The satisfies clause makes a kind without texts a type error, while "as const" keeps the literal
 * strings.
 */
const TEXTS = {
  friend: {
    title: "Закрепить друга",
    search: "Поиск друга",
    none: "Нет доступных друзей.",
    failed: "Не удалось загрузить друзей.",
  },
  guild: {
    title: "Закрепить сервер",
    search: "Поиск сервера",
    none: "Нет доступных серверов.",
    failed: "Не удалось загрузить серверы.",
  },
} as const satisfies Record<QuickAccessKind, unknown>;

/** Drawn while open, so that it always begins with the pins and an empty search. */
export function QuickAccessMenu({ store }: MenuProps) {
  // Null stands for the list of pins; a kind stands for the candidates of that kind.
  const [view, setView] = useState<QuickAccessKind | null>(null);
  const candidates = useQuickAccessCandidates(store);
  // The load starts from the press and isn't awaited: the view opens at once and follows the
  // loading and failed flags. Starting it here and not while drawing keeps a redraw from asking
  // again.
  const openView = (kind: QuickAccessKind) => {
    setView(kind);
    void candidates[kind].load();
  };
  return (
    <div className="menu taskbar-popup quick-access-menu" tabIndex={-1}>
      {view ? (
        <Candidates store={store} kind={view} onBack={() => setView(null)} />
      ) : (
        <Pins store={store} onOpenView={openView} />
      )}
    </div>
  );
}

/**
 * Takes the keyboard focus to its first button when it is drawn, both on opening and on coming
 * back from the candidates, because the button that was pressed there is gone by then.
 */
function Pins({ store, onOpenView }: MenuProps & { onOpenView: (kind: QuickAccessKind) => void }) {
  const { pins, unpin } = useStore(store);
  // A pin keeps the label it was stored with, so freshPin looks it up here among the loaded
  // candidates. Until the servers are loaded, a server's pin shows its stored label.
  const candidates = useQuickAccessCandidates(store);
  return (
    <>
      <h2 className="quick-access-title">Панель быстрого доступа</h2>
      <button
        type="button"
        className="menu-item"
        ref={takeFocus}
        onClick={() => onOpenView("friend")}
      >
        <MessagesSquare strokeWidth={1.75} aria-hidden />
        {TEXTS.friend.title}
      </button>
      <button type="button" className="menu-item" onClick={() => onOpenView("guild")}>
        <Server strokeWidth={1.75} aria-hidden />
        {TEXTS.guild.title}
      </button>
      {pins.length > 0 && (
        <>
          <h3 className="menu-title">Закрепленные</h3>
          <ul>
            {pins.map((pin, index) => (
              <li key={`${index}:${pin.id}`} ref={leaveFocusAround} className="quick-access-pinned">
                <span className="truncate">
                  {KIND_NAMES[pin.kind]}: {freshPin(pin, candidates).label}
                </span>
                <button type="button" className="btn-link" onClick={() => unpin(pin.id)}>
                  Убрать
                </button>
              </li>
            ))}
          </ul>
        </>
      )}
    </>
  );
}

interface CandidatesProps extends MenuProps {
  kind: QuickAccessKind;
  onBack: () => void;
}

function Candidates({ store, kind, onBack }: CandidatesProps) {
  const texts = TEXTS[kind];
  const { items, loading, failed, load } = useQuickAccessCandidates(store)[kind];
  const pins = useStore(store, (state) => state.pins);
  const pin = useStore(store, (state) => state.pin);
  const [search, setSearch] = useState("");
  // A blank search keeps the whole list, since every name includes the empty text; isEmpty below
  // therefore means either no match or no candidates at all.
  const options = matchingCandidates(items, search);
  return (
    <>
      <div className="quick-access-head">
        <IconButton icon={ArrowLeft} label="Назад" onClick={onBack} />
        <h2 className="quick-access-title">{texts.title}</h2>
      </div>
      <SearchField ref={takeFocus} label={texts.search} value={search} onSearch={setSearch} />
      <ListState
        loading={loading}
        error={failed ? texts.failed : null}
        onRetry={() => void load()}
        isEmpty={options.length === 0}
        empty={search.trim() ? "Ничего не найдено." : texts.none}
      >
        <div className="quick-access-options">
          {options.map((candidate) => {
            // Built in the same form as a pin's id. The kind has to be part of it, because a
            // friend and a server may share a number: "friend:5" and "guild:5" are different pins.
            const isPinned = pins.some(({ id }) => id === `${kind}:${candidate.refId}`);
            return (
              <button
                key={candidate.refId}
                type="button"
                className="menu-item"
                // Not disabled: the keyboard stands on it when it has just been pinned.
                aria-disabled={isPinned || undefined}
                onClick={() => isPinned || pin(kind, candidate)}
              >
                <span className="truncate">{candidate.name || `ID ${candidate.refId}`}</span>
                <span className="quick-access-action">
                  {isPinned ? "Уже закреплено" : "Добавить"}
                </span>
              </button>
            );
          })}
        </div>
      </ListState>
    </>
  );
}
