/*
 * Shows whichever dialog the page's dialogs store holds, chosen by its name, and gives it the
 * guild's id where it needs one and a way to close. The two moderation dialogs have the members
 * read anew when they are done. Creating a channel or a category closes the dialog and may lead
 * on, to the new channel or to a further dialog. Without a current dialog or a guild id nothing is
 * drawn.
 */
import { useStore } from "zustand";
import { ChannelSettingsModal } from "./channels/ChannelSettingsModal";
import { CreateCategoryModal } from "./channels/CreateCategoryModal";
import { CreateChannelModal } from "./channels/CreateChannelModal";
import { DonationDialog } from "./invites/DonationDialog";
import { InvitationDialog } from "./invites/InvitationDialog";
import { VoiceModerationDialog } from "./members/VoiceModerationDialog";
import { ModerationDialog } from "./ModerationDialog";
import { useGuildPage } from "./page/guildPageContext";

/** The one dialog of the page that is open. */
export function GuildDialogs() {
  const { guild, dialogs, selectChannel } = useGuildPage();
  const refreshMembers = (): void => void guild.getState().refreshMembers();
  const guildId = useStore(guild, (state) => state.guildId);
  const channels = useStore(guild, (state) => state.channels);
  const dialog = useStore(dialogs, ({ current }) => current);
  if (!dialog || guildId === null) return null;
  const { open, close: closeDialog } = dialogs.getState();
  // Bound to the dialog of this render, so the store is told which one is meant, not just that
  // something should close.
  const close = (): void => closeDialog(dialog);
  /** Whoever has closed a dialog before the service has answered is led nowhere afterwards. */
  function goOn(lead: () => void): void {
    // Compares the object, not the name: a dialog of the same kind that was opened anew in the
    // meantime is another one, and a late answer leaves it alone.
    if (dialogs.getState().current !== dialog) return;
    // Closes before leading on, because lead may itself open a dialog, as a new category with
    // thenChannel does.
    close();
    lead();
  }

  switch (dialog.name) {
    case "moderation":
      return (
        <ModerationDialog {...dialog} guildId={guildId} onDone={refreshMembers} onClose={close} />
      );
    case "voice-moderation":
      return (
        <VoiceModerationDialog
          {...dialog}
          guildId={guildId}
          onDone={refreshMembers}
          onClose={close}
        />
      );
    case "new-channel":
      return (
        <CreateChannelModal
          {...dialog}
          guildId={guildId}
          // A voice channel would begin a conversation.
          onCreated={(channel) => goOn(() => channel.type !== "voice" && selectChannel(channel))}
          onClose={close}
        />
      );
    case "new-category":
      return (
        <CreateCategoryModal
          guildId={guildId}
          onCreated={({ id: categoryId }) =>
            goOn(() => dialog.thenChannel && open({ name: "new-channel", categoryId }))
          }
          onClose={close}
        />
      );
    case "invitation":
      return <InvitationDialog guildId={guildId} onClose={close} />;
    case "donation":
      return <DonationDialog guildId={guildId} onClose={close} />;
    case "channel-settings": {
      // Looked up in the store's list at each render, so the modal follows changes to the channel.
      // Once the channel is no longer in the list, find gives undefined and nothing is drawn.
      const channel = channels.find(({ id }) => id === dialog.channelId);
      return channel && <ChannelSettingsModal channel={channel} onClose={close} />;
    }
  }
}
