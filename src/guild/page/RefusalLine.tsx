import { CircleAlert, X } from "lucide-react";
import { useStore } from "zustand";
import { IconButton } from "../../ui/IconButton";
import { useGuildPage } from "./guildPageContext";

/** Why the last change of the guild was refused, for changes that have no dialog of their own. */
export function RefusalLine() {
  const { guild } = useGuildPage();
  const refusal = useStore(guild, (state) => state.refusal);
  return (
    refusal && (
      <p className="raised guild-refusal" role="alert">
        <CircleAlert aria-hidden size={18} strokeWidth={1.75} />
        <span className="grow">{refusal}</span>
        <IconButton icon={X} label="Закрыть" onClick={() => guild.getState().setRefusal(null)} />
      </p>
    )
  );
}
