/*
 * Shows the user's guilds as cards that lead to their pages, and declares the props that the
 * invitations and top tabs take as well.
 */
import { useNavigate } from "react-router";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { ListState } from "../../ui/states/ListState";
import type { DirectoryState } from "../directoryStore";
import { ServerCard } from "../ServerCard";

export interface TabProps {
  directory: StoreApi<DirectoryState>;
}

export function MyServersTab({ directory }: TabProps) {
  // Read once, without a subscription: other changes in the directory state don't render this tab
  // again, while the guild list inside has its own subscription below.
  const { lists, banners } = directory.getState();
  const guilds = useStore(lists.guilds);
  const navigate = useNavigate();
  return (
    <ListState
      {...guilds}
      onRetry={guilds.reload}
      isEmpty={guilds.value.length === 0}
      empty="Вы пока не состоите в серверах."
    >
      <div className="directory-grid">
        {guilds.value.map((guild) => (
          <ServerCard
            key={guild.id}
            guild={guild}
            banners={banners}
            onClick={() => void navigate(`/guilds/${guild.id}`)}
          />
        ))}
      </div>
    </ListState>
  );
}
