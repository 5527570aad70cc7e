/*
 * Shows the guild's members as a virtual list with headings, and one context menu that serves all
 * rows. The rows come from a list store that joins the guild's maps with presence, while the count
 * and the state of loading come from the guild store. A menu gesture travels from a member's line
 * up into `menu`, which holds the place and the row, and the menu is drawn from that.
 */
import { useCallback, useContext, useLayoutEffect, useState } from "react";
import type { CSSProperties } from "react";
import { useStore } from "zustand";
import { OnlineContext } from "../../core/presence/OnlineProvider";
import { VirtualList } from "../../ui/list/VirtualList";
import type { MenuGesture } from "../../ui/menu/useMenu";
import { menuPointOf } from "../../ui/menu/useMenu";
import { readableColor } from "../../ui/people/readableColor";
import { ListState } from "../../ui/states/ListState";
import { useGuildPage } from "../page/guildPageContext";
import { MemberLine } from "./MemberLine";
import { createMemberList } from "./memberListStore";
import { MemberMenu } from "./MemberMenu";
import type { OpenMemberMenu } from "./MemberMenu";
import type { ListedMember } from "./memberOrder";
import type { MemberListRow } from "./memberRows";
import "./members.css";

/** Up to so many rows are all drawn, and the browser's own search finds every name. */
const MAX_DRAWN_WHOLE = 120;

/** The guild's members: those who are here and the others, under the names of their roles. */
export function MemberSidebar({ isShown = true }: { isShown?: boolean }) {
  const { guild, maps } = useGuildPage();
  const presence = useContext(OnlineContext);
  // Made once and kept between renders; a new list at each render would start without rows and
  // without its subscriptions.
  const [list] = useState(() => createMemberList({ maps, presence }));
  // `follow` returns its own end, which React calls when the sidebar is hidden or unmounted; the
  // rows then stay as they last were. As a layout effect it fills the rows before the browser
  // paints, so the empty text doesn't flash first.
  useLayoutEffect(() => (isShown ? list.getState().follow() : undefined), [list, isShown]);
  const rows = useStore(list, (state) => state.rows);
  const guildId = useStore(guild, (state) => state.guildId);
  const count = useStore(guild, ({ members }) => members.length);
  const reading = useStore(guild, ({ membersState }) => membersState);

  const [menu, setMenu] = useState<OpenMemberMenu | null>(null);
  // The empty dependencies hold nothing stale: the row comes as an argument, and `setMenu` is the
  // same function at every render.
  const renderRow = useCallback((row: MemberListRow) => {
    function openMenu(gesture: MenuGesture, opened: ListedMember): void {
      // Without this the browser's own context menu would open as well.
      gesture.preventDefault();
      setMenu({ at: menuPointOf(gesture), row: opened });
    }
    return <Row row={row} onMenu={openMenu} />;
  }, []);

  return (
    <section className="member-sidebar" aria-label="Участники">
      <h2 className="group-title tabular">
        {reading === "known" ? `Участники: ${count}` : "Участники"}
      </h2>
      <ListState
        loading={reading === "loading"}
        error={reading === "failed" ? "Не удалось загрузить участников." : null}
        onRetry={() => void guild.getState().refreshMembers()}
        isEmpty={rows.length === 0}
        empty="Участников пока нет."
      >
        <VirtualList
          className="member-list"
          items={rows}
          renderItem={renderRow}
          listKey={guildId}
          estimatedItemSize={46}
          overscanCount={rows.length > MAX_DRAWN_WHOLE ? 8 : rows.length}
        />
      </ListState>
      {menu && <MemberMenu {...menu} onClose={() => setMenu(null)} />}
    </section>
  );
}

interface RowProps {
  row: MemberListRow;
  onMenu: (gesture: MenuGesture, row: ListedMember) => void;
}

function Row({ row, onMenu }: RowProps) {
  if (row.type === "member") return <MemberLine row={row} onMenu={onMenu} />;
  if (row.type === "section") return <h3 className="member-section tabular">{row.label}</h3>;
  // The heading for members without a hoisted role has no role, so it gets neither a colour nor
  // the `is-role` class.
  const style: CSSProperties | undefined = row.role?.color
    ? { color: readableColor(row.role.color) }
    : undefined;
  return (
    <h4 className={`group-title truncate member-role ${row.role ? "is-role" : ""}`} style={style}>
      {row.label}
    </h4>
  );
}
