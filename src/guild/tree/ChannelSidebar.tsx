import { useStore } from "zustand";
import { useGuildPage } from "../page/guildPageContext";

/** The guild's name, its menu and its channels: a column that fills its host and draws no frame. */
export function ChannelSidebar() {
  const { guild } = useGuildPage();
  const name = useStore(guild, (state) => state.guild?.name);
  return <nav className="channel-sidebar" aria-label={name || "Сервер"} />;
}
