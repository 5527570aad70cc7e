/*
 * Shows who is typing, joining the ids in the chat feed with the member data in the guild's maps.
 * Nothing is drawn while nobody types.
 */
import { useStore } from "zustand";
import { Avatar } from "../../ui/Avatar";
import { useChat } from "../../messages/chatContext";
import { useGuildPage } from "../page/guildPageContext";
import { typingLabel } from "./typingLabel";
import "./TypingLine.css";

const MAX_AVATARS = 3;

/** Who is writing in the open channel. */
export function TypingLine() {
  const { feed } = useChat();
  const { maps } = useGuildPage();
  const typingUsers = useStore(feed, (state) => state.typingUsers);
  const memberMetaById = useStore(maps, (state) => state.memberMetaById);
  if (typingUsers.size === 0) return null;
  // An id without member data still counts, under a general name. With five people typing, three
  // avatars are drawn, while typingLabel gets all five names and shortens the line itself.
  const people = [...typingUsers.keys()].map((id) => {
    const member = memberMetaById.get(id);
    return { id, name: member?.displayName ?? "Пользователь", avatar: member?.avatar };
  });
  return (
    <div className="typing-line">
      <span className="typing-avatars" aria-hidden>
        {people.slice(0, MAX_AVATARS).map(({ id, name, avatar }) => (
          <Avatar key={id} image={avatar} name={name} fallback="U" />
        ))}
      </span>
      <output className="truncate">{typingLabel(people.map(({ name }) => name))}</output>
    </div>
  );
}
