/*
 * Offers the default emojis in a floating menu and passes the chosen one to the composer with the
 * id of the message. The menu's own hook holds whether it is open and where.
 */
import { SmilePlus } from "lucide-react";
import type { Id } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { DEFAULT_REACTION_EMOJIS } from "../../messages/picker/emojiCatalog";
import { IconButton } from "../../ui/IconButton";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { useMenu } from "../../ui/menu/useMenu";

/** The way to a reaction that nobody has had yet. */
export function ReactButton({ messageId }: { messageId: Id }) {
  const { composer } = useChat();
  const menu = useMenu();
  // One entry per emoji, which serves as its own label; together they form a single row.
  const reactions = DEFAULT_REACTION_EMOJIS.map((emoji) => ({
    label: emoji,
    onPress: () => composer.getState().react(messageId, emoji),
  }));
  return (
    <>
      <IconButton icon={SmilePlus} label="Реакция" {...menu.button} />
      {menu.at && (
        <FloatingMenu
          at={menu.at}
          label="Реакция"
          className="post-emojis"
          entries={[{ row: reactions }]}
          onClose={menu.close}
        />
      )}
    </>
  );
}
