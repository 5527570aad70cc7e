import { useMenu } from "../../ui/menu/useMenu";
import { useCompactRail } from "../../ui/useCompactRail";
import { COMPACT_RAIL_LAYOUT, useMediaQuery } from "../../ui/useMediaQuery";
import { ChannelTree } from "./ChannelTree";
import { GuildHeader } from "./GuildHeader";
import "./ChannelSidebar.css";

const COLLAPSE_DELAY_MS = 220;

/**
 * The guild's header above its channels: a column that fills its host and draws no frame. In windows
 * of middle width it is a narrow rail, which opens over the page.
 */
export function ChannelSidebar() {
  const isCompact = useMediaQuery(COMPACT_RAIL_LAYOUT);
  const rail = useCompactRail<HTMLDivElement>(isCompact, { collapseDelay: COLLAPSE_DELAY_MS });
  const menu = useMenu();
  const isOpen = rail.railExpanded || menu.at !== null;
  return (
    <div
      ref={rail.rootRef}
      className={`channel-sidebar ${isCompact ? `is-rail ${isOpen ? "is-open" : "is-folded"}` : ""}`}
      onMouseEnter={() => rail.handleMouseEnter()}
      onMouseLeave={() => rail.handleMouseLeave()}
      onFocusCapture={() => rail.handleFocusCapture()}
      onBlurCapture={(event) => rail.handleBlurCapture(event)}
    >
      <div className="channel-sidebar-column">
        <GuildHeader menu={menu} />
        <nav className="channel-list" aria-label="Каналы">
          <ChannelTree />
        </nav>
      </div>
    </div>
  );
}
