import { useMenu } from "../../ui/menu/useMenu";
import { SideRail } from "../../ui/SideRail";
import { ChannelTree } from "./ChannelTree";
import { GuildHeader } from "./GuildHeader";
import "./ChannelSidebar.css";

/** The guild's header above its channels. */
export function ChannelSidebar() {
  const menu = useMenu();
  return (
    <SideRail className="channel-sidebar" isHeldOpen={menu.at !== null}>
      <GuildHeader menu={menu} />
      {/* The keyboard goes on from here when a channel is deleted. */}
      <nav className="channel-list" aria-label="Каналы" tabIndex={-1}>
        <ChannelTree />
      </nav>
    </SideRail>
  );
}
