/*
 * Lists the pinned messages that the feed holds, each as a button with its author and one line of
 * preview, and draws nothing when there are none. It does not scroll by itself: the id of the
 * pressed message goes to onOpen.
 */
import { Pin } from "lucide-react";
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import { authorOf } from "../../core/recordFields";
import type { Id } from "../../core/records";
import { useChat } from "../chatContext";
import { pinnedPreview } from "./pinnedPreview";
import "./PinnedPanel.css";

/**
 * Limits the buttons but not the number in the heading: with nine pinned messages it says 9 above
 * six of them.
 */
const MAX_SHOWN = 6;

/** What people want everybody here to find; a press leads to the message. */
export function PinnedPanel({ onOpen }: { onOpen: (messageId: Id) => void }) {
  const { kind, feed } = useChat();
  const pinned = useStore(feed, ({ pinnedMessages }) => pinnedMessages);
  if (pinned.length === 0) return null;
  // The preview needs to know only whether there are files, to name an attachment when a message
  // has no words.
  const { filesOf } = kind.looks;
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
              <b className="truncate" dir="auto">
                {formatDisplayName(authorOf(message))}
              </b>
              <span className="truncate">
                {pinnedPreview(message, filesOf(message).length > 0)}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
