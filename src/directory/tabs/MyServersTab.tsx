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
  const { items, loading, error, reload } = useStore(directory.getState().lists.guilds);
  const navigate = useNavigate();
  return (
    <ListState
      loading={loading}
      error={error}
      onRetry={reload}
      isEmpty={items.length === 0}
      empty="Вы пока не состоите в серверах."
    >
      <div className="directory-grid">
        {items.map((guild) => (
          <ServerCard
            key={guild.id}
            guild={guild}
            onClick={() => void navigate(`/guilds/${guild.id}`)}
          />
        ))}
      </div>
    </ListState>
  );
}
