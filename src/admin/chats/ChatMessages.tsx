import { useStore } from "zustand";
import type { AdminChatMessage } from "../../core/api/administration";
import { formatExactTime } from "../../core/dates";
import { formatDisplayName } from "../../core/people/userTag";
import { VirtualList } from "../../ui/list/VirtualList";
import { ListState } from "../../ui/states/ListState";
import { useAdminPanel } from "../panel/adminPanelContext";
import { WrittenText } from "../../messages/links/WrittenText";
import { wordlessMessage } from "./chatTexts";
import "./chats.css";

/** The newest messages of the chosen chat. */
export function ChatMessages() {
  const { mode, activeChat, messages, openChat } = useStore(useAdminPanel().chats);
  const { value, loading, error } = useStore(messages);
  if (!activeChat) return <p className="list-state">Выберите чат слева.</p>;
  return (
    <ListState
      loading={loading}
      loadingLabel="Загрузка сообщений..."
      error={error}
      onRetry={() => openChat(activeChat)}
      isEmpty={value.length === 0}
      empty="Сообщений нет."
    >
      <VirtualList
        className="grow"
        items={value}
        renderItem={renderMessage}
        estimatedItemSize={60}
        listKey={`${mode} ${activeChat.id}`}
        initialScrollToBottom
      />
    </ListState>
  );
}

function renderMessage(message: AdminChatMessage) {
  const { user, author, createdAt } = message;
  return (
    <article className="admin-message">
      <header>
        <b className="truncate" dir="auto">
          {formatDisplayName(user ?? author)}
        </b>
        {createdAt && <time className="caption">{` · ${formatExactTime(createdAt)}`}</time>}
      </header>
      {wordlessMessage(message) ?? (
        <p>
          <WrittenText text={message.content} />
        </p>
      )}
    </article>
  );
}
