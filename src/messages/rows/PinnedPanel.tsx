import { Pin } from "lucide-react";
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id } from "../../core/records";
import { useGuildPage } from "../../guild/page/guildPageContext";
import { withGuildTag } from "../../guild/channel/guildTag";
import { pinnedPreview } from "./pinnedPreview";
import "./PinnedPanel.css";

const MAX_SHOWN = 6;

/** What the channel wants everybody to find; a press leads to the message. */
export function PinnedPanel({ onOpen }: { onOpen: (messageId: Id) => void }) {
  const { feed, guild } = useGuildPage();
  const pinned = useStore(feed, ({ pinnedMessages }) => pinnedMessages);
  const record = useStore(guild, (state) => state.guild);
  if (pinned.length === 0) return null;
  return (
    <section className="pinned-panel" aria-label="Закрепленные">
      <h3>
        <Pin aria-hidden size={14} strokeWidth={1.75} />
        Закрепленные
        <span className="tabular">{pinned.length}</span>
      </h3>
      <ul>
        {pinned.slice(0, MAX_SHOWN).map((message) => (
          <li key={message.id}>
            <button type="button" className="pinned-message" onClick={() => onOpen(message.id)}>
              <b className="truncate">{formatDisplayName(withGuildTag(message.author, record))}</b>
              <span className="truncate">{pinnedPreview(message)}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
