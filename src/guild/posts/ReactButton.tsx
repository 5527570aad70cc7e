import { SmilePlus } from "lucide-react";
import type { Id } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { DEFAULT_REACTION_EMOJIS } from "../../messages/picker/emojiCatalog";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { useMenu } from "../../ui/menu/useMenu";

/** The way to a reaction that nobody has had yet. */
export function ReactButton({ messageId }: { messageId: Id }) {
  const { composer } = useChat();
  const menu = useMenu();
  const reactions = DEFAULT_REACTION_EMOJIS.map((emoji) => ({
    label: emoji,
    onPress: () => composer.getState().react(messageId, emoji),
  }));
  return (
    <>
      <button {...menu.button} className="btn-icon" title="Реакция" aria-label="Реакция">
        <SmilePlus aria-hidden size={18} strokeWidth={1.75} />
      </button>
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
