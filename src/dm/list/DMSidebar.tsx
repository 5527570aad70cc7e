/*
 * Builds the side rail of the direct messages: a header, a search field, the dialogs or the search
 * results, the last error and the menu of a dialog. The parts share the stores of useDMPage and
 * hardly pass anything to one another; what they get from SideRail is its state, above all whether
 * it is folded. An open menu holds the rail open in turn.
 */
import { Pin, PinOff, Users } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import { CompactRailTooltip } from "../../ui/CompactRailTooltip";
import { IconButton } from "../../ui/IconButton";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { SearchField } from "../../ui/SearchField";
import { SideRail } from "../../ui/SideRail";
import type { SideRailState } from "../../ui/SideRail";
import { ErrorText } from "../../ui/states/ErrorText";
import { useDialogList, useDMPage } from "../dmPageContext";
import { SearchResults } from "../search/SearchResults";
import { DialogEntries } from "./DialogEntries";
import { DialogMenu } from "./DialogMenu";
import { DialogQuestions } from "./DialogQuestions";
import { useRailTooltip } from "./useRailTooltip";
import "./DMSidebar.css";

/** Friends and groups, and what can be done with them. */
export function DMSidebar() {
  const { actions } = useDMPage();
  // Selects the bare id, so other changes of the menu's state do not draw the whole sidebar again.
  const menuOfId = useStore(actions, ({ menu }) => menu?.dialogId ?? null);
  // The menu of a dialog that has gone is gone too.
  const hasMenu = useDialogList((list) => list.dialogOf(menuOfId) !== null);
  // Comes from the same store as the menu, so what fails there is shown under the list.
  const error = useStore(actions, (state) => state.error);
  return (
    <>
      <SideRail className="dm-sidebar" isHeldOpen={hasMenu}>
        {(rail) => (
          <>
            <Header rail={rail} />
            <SearchBox isFolded={rail.isFolded} />
            <Region isFolded={rail.isFolded} />
            <ErrorText className="dm-sidebar-error">{error}</ErrorText>
            <DialogMenu />
          </>
        )}
      </SideRail>
      {/* Beside the rail, which would take the mouse over them for its own and stay open. */}
      <DialogQuestions />
    </>
  );
}

/**
 * The pin is offered where the sidebar acts as a rail and is unfolded; folded, it has no button.
 */
function Header({ rail: { isRail, isFolded, isPinned, togglePinned } }: { rail: SideRailState }) {
  // Tells of further dialogs being read, while those already there stay in view below.
  const isReadingOn = useDialogList((list) => list.more.busy);
  return (
    <header className="dm-sidebar-header" title="Диалоги">
      <Users aria-hidden size={20} strokeWidth={1.75} />
      <h2>Диалоги</h2>
      {isReadingOn && (
        <LoadingIndicator
          inline
          size="sm"
          label="Загрузка диалогов..."
          className="dm-sidebar-reading"
        />
      )}
      {isRail && !isFolded && (
        <IconButton
          icon={isPinned ? PinOff : Pin}
          label={isPinned ? "Открепить панель" : "Закрепить панель"}
          className={isPinned ? "is-active" : ""}
          onClick={togglePinned}
        />
      )}
    </header>
  );
}

function SearchBox({ isFolded }: { isFolded: boolean }) {
  const { search } = useDMPage();
  const term = useStore(search, (state) => state.term);
  // A folded rail hides the field, and nobody would know why the list is so short.
  useEffect(() => {
    // Runs on mount as well, so a rail that starts folded drops a term left in the shared store.
    if (isFolded) search.getState().search("");
  }, [search, isFolded]);
  return (
    <SearchField
      className="dm-sidebar-search"
      label="Поиск сообщений или пользователей"
      value={term}
      onSearch={search.getState().search}
    />
  );
}

/**
 * Swaps the list for the results by the store's isSearching, not by the text in the field. While
 * folded, names are shown by a tooltip, whose handlers are spread on the nav; scrolling the
 * entries hides it, since the entry it belongs to moves away.
 */
function Region({ isFolded }: { isFolded: boolean }) {
  const { tooltip, target, hide } = useRailTooltip(isFolded);
  const isSearching = useStore(useDMPage().search, (state) => state.isSearching);
  return (
    <nav className="dm-sidebar-region" aria-label="Диалоги" {...target}>
      {isSearching ? <SearchResults /> : <DialogEntries onScroll={hide} />}
      <CompactRailTooltip tooltip={tooltip} />
    </nav>
  );
}
