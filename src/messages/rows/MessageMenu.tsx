import { useStore } from "zustand";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { useChat } from "../chatContext";
import type { OpenMessageMenu } from "../overlaysStore";
import { messageMenuEntries } from "./messageMenuEntries";

export function MessageMenu() {
  const { overlays } = useChat();
  const menu = useStore(overlays, ({ messageMenu }) => messageMenu);
  return menu && <Menu key={`${menu.at.x} ${menu.at.y} ${menu.message.id}`} menu={menu} />;
}

function Menu({ menu }: { menu: OpenMessageMenu }) {
  const chat = useChat();
  // Somebody else may pin, change or delete it meanwhile.
  const message = useStore(chat.feed, ({ messages }) =>
    messages.find(({ id }) => id === menu.message.id),
  );
  // What the entries are made of: a right that is withdrawn takes its entry along.
  useStore(chat.kind.rights);
  const { closeMessageMenu } = useStore(chat.overlays);
  const entries = message ? messageMenuEntries({ ...menu, message }, chat) : [];
  return (
    entries.length > 0 && (
      <FloatingMenu at={menu.at} label="Сообщение" entries={entries} onClose={closeMessageMenu} />
    )
  );
}
