import { Hash, MessageCircle } from "lucide-react";
import { useCallback } from "react";
import { useStore } from "zustand";
import type { AdminChat } from "../../core/api/administration";
import { useSlice } from "../../core/useSlice";
import { VirtualList } from "../../ui/list/VirtualList";
import { SearchField } from "../../ui/SearchField";
import { SettingsHeading } from "../../ui/settings/SettingsHeading";
import { ListState } from "../../ui/states/ListState";
import { Tabs } from "../../ui/Tabs";
import { useAdminPanel } from "../panel/adminPanelContext";
import { TwoPanes } from "../panel/TwoPanes";
import { useOpening } from "../panel/useOpening";
import { ChatMessages } from "./ChatMessages";
import { chatNote, chatTitle } from "./chatTexts";
import type { ChatsState } from "./chatsStore";

const MODES = [
  { key: "dialogs", label: "Диалоги", search: "Поиск диалогов" },
  { key: "channels", label: "Каналы", search: "Поиск каналов" },
] as const;

export function ChatsTab() {
  const store = useAdminPanel().chats;
  const { mode, query, activeChat } = useSlice(store, shown);
  const { searchFor, setMode, openChat } = store.getState();
  const found = useStore(store.getState().found);
  const search = (): void => void searchFor(query);
  useOpening(search);

  const activeId = activeChat?.id;
  const renderChat = useCallback(
    (chat: AdminChat) => {
      const Icon = mode === "channels" ? Hash : MessageCircle;
      return (
        <button
          type="button"
          className="row"
          aria-current={chat.id === activeId ? "page" : undefined}
          onClick={() => openChat(chat)}
        >
          <Icon aria-hidden size={18} strokeWidth={1.75} />
          <span className="row-text">
            <span className="row-title">{chatTitle(chat, mode)}</span>
            <span className="caption truncate">{chatNote(chat, mode)}</span>
          </span>
        </button>
      );
    },
    [activeId, openChat, mode],
  );

  return (
    <>
      <SettingsHeading title="Чаты" />
      <TwoPanes
        isOpen={activeChat !== null}
        onBack={() => openChat(null)}
        list={
          <>
            <Tabs label="Чаты" tabs={MODES} active={mode} onChoose={setMode} />
            <SearchField
              label={MODES.find(({ key }) => key === mode)!.search}
              value={query}
              onSearch={searchFor}
            />
            <ListState
              {...found}
              onRetry={search}
              isEmpty={found.value.length === 0}
              empty="Ничего не найдено."
            >
              <VirtualList
                className="grow"
                style={{ overscrollBehavior: "auto" }}
                items={found.value}
                renderItem={renderChat}
                estimatedItemSize={54}
                listKey={mode}
              />
            </ListState>
          </>
        }
      >
        <ChatMessages />
      </TwoPanes>
    </>
  );
}

const shown = ({ mode, query, activeChat }: ChatsState) => ({ mode, query, activeChat });
