import { useStore } from "zustand";
import { ModerationDialog } from "./ModerationDialog";
import { useGuildPage } from "./page/guildPageContext";

/** The one dialog of the page that is open. */
export function GuildDialogs() {
  const { guild, dialogs } = useGuildPage();
  const guildId = useStore(guild, (state) => state.guildId);
  const dialog = useStore(dialogs, ({ current }) => current);
  if (!dialog || guildId === null) return null;
  const close = (): void => dialogs.getState().close(dialog);
  switch (dialog.name) {
    case "moderation":
      return (
        <ModerationDialog
          guildId={guildId}
          {...dialog}
          onDone={() => void guild.getState().refreshMembers()}
          onClose={close}
        />
      );
  }
}
