import { useState } from "react";
import { socket } from "../../../core/gateway/socket";
import { formatDisplayName } from "../../../core/people/userTag";
import { authorOf, toId } from "../../../core/recordFields";
import type { Message } from "../../../core/records";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { useOpenDialog } from "../useOpenDialog";

interface Props {
  message: Message;
  onClose: () => void;
}

/** Anybody may delete a message for himself, and its author for everybody. */
export function DeletionQuestion({ message, onClose }: Props) {
  const { userId, isGroup, peer } = useOpenDialog();
  const [isForAll, setForAll] = useState(false);
  const isOwn = userId !== null && toId(authorOf(message)?.id) === userId;
  const others = isGroup ? "всех участников" : peer ? formatDisplayName(peer) : "собеседника";

  function remove(): void {
    const scope = isForAll && isOwn ? "all" : "self";
    socket.emit("dm.delete", { messageId: message.id, scope });
    onClose();
  }

  return (
    <ConfirmDialog title="Удалить сообщение?" action="Удалить" onConfirm={remove} onClose={onClose}>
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
