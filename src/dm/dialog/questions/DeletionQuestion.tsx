/*
 * Asks before a message is deleted and sends the deletion over the socket. Confirming calls
 * remove, which hands attemptEvent the sending and the event that will prove it done; its progress
 * lands in request and is spread into the ConfirmDialog. The feed has a say too: once the message
 * is no longer in it, the effect closes the window.
 */
import { useEffect, useState } from "react";
import { useStore } from "zustand";
import type { AttemptState } from "../../../core/api/attempt";
import { attemptEvent } from "../../../core/gateway/attemptEvent";
import { socket } from "../../../core/gateway/socket";
import { formatDisplayName } from "../../../core/people/userTag";
import { authorOf, toId } from "../../../core/recordFields";
import type { Message } from "../../../core/records";
import { useChat } from "../../../messages/chatContext";
import { messageIdOf } from "../../../messages/feed/messageOrder";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { useOpenDialog } from "../useOpenDialog";

interface Props {
  message: Message;
  onClose: () => void;
}

/** Anybody may delete a message for himself, and its author for everybody. */
export function DeletionQuestion({ message, onClose }: Props) {
  const { dialogId, userId, isGroup, peer } = useOpenDialog();
  const [isForAll, setForAll] = useState(false);
  const [request, show] = useState<AttemptState>({ busy: false, error: null });
  // Without the null check, a missing user would equal an author without an id, and the message
  // would pass for his own.
  const isOwn = userId !== null && toId(authorOf(message)?.id) === userId;
  // An empty feed counts as gone too, since every is true of an empty list.
  const isGone = useStore(useChat().feed, ({ messages }) =>
    messages.every(({ id }) => id !== message.id),
  );
  // Also when somebody else was faster, or the service's word of it came late.
  useEffect(() => {
    if (isGone) onClose();
  }, [isGone, onClose]);
  const others = isGroup ? "всех участников" : peer ? formatDisplayName(peer) : "собеседника";

  function remove(): Promise<boolean> {
    // The first word goes to the service, the second ends the name of the awaited event: in dialog
    // 5, "all" waits for dm:5:message.delete and "self" for dm:5:message.hide.
    const [scope, told] = isForAll && isOwn ? ["all", "delete"] : ["self", "hide"];
    const errand = {
      send: () => void socket.emit("dm.delete", { messageId: message.id, scope }),
      result: `dm:${dialogId}:message.${told}`,
      // The event's name covers the whole dialog, so the id keeps another message's deletion from
      // passing for this one's.
      isMeant: (gone: Message) => messageIdOf(gone) === message.id,
    };
    return attemptEvent(socket, errand, { show });
  }

  return (
    <ConfirmDialog
      {...request}
      title="Удалить сообщение?"
      action="Удалить"
      onConfirm={remove}
      onClose={onClose}
    >
      <p>Сообщение будет удалено у вас.</p>
      {isOwn && (
        <label className="field-check">
          <input
            type="checkbox"
            checked={isForAll}
            onChange={({ target }) => setForAll(target.checked)}
          />
          Удалить также для {others}
        </label>
      )}
    </ConfirmDialog>
  );
}
