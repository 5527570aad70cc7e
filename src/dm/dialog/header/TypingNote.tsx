/*
 * Picks from the given people those whose ids are in the feed's typingUsers and names them in one
 * line, with the verb in the singular for one and in the plural for more.
 */
import { useStore } from "zustand";
import { formatDisplayName } from "../../../core/people/userTag";
import type { UserSummary } from "../../../core/records";
import { useChat } from "../../../messages/chatContext";

/** Who of these people writes now. Long names are cut, and never what they do. */
export function TypingNote({ people }: { people: readonly UserSummary[] }) {
  const typingUsers = useStore(useChat().feed, (state) => state.typingUsers);
  const names = people
    .filter(({ id }) => typingUsers.has(id))
    .map((user) => formatDisplayName(user));
  // The output element stays while nobody writes, since it is a live region and screen readers
  // announce what changes inside it.
  return (
    <output className="dialog-typing">
      {names.length > 0 && (
        <>
          <span className="truncate">{names.join(", ")}</span>
          <span>{names.length > 1 ? " печатают..." : " печатает..."}</span>
        </>
      )}
    </output>
  );
}
