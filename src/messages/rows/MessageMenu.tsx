import type { ReactNode } from "react";
import { Download, Pencil, Pin, PinOff, Reply, Trash2 } from "lucide-react";
import { useStore } from "zustand";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { ContextMenu } from "../../ui/ContextMenu";
import { DEFAULT_REACTION_EMOJIS } from "../picker/emojiCatalog";
import { saveImageFile } from "../saveImageFile";
import {
  clampPlaybackRate,
  formatPlaybackRate,
  MAX_PLAYBACK_RATE,
  MIN_PLAYBACK_RATE,
  PLAYBACK_RATE_STEP,
} from "../sound/playbackRate";
import { useGuildPage } from "../../guild/page/guildPageContext";
import type { MessageMenu as OpenMenu } from "../overlaysStore";
import { messageMenuEntries } from "./messageMenuEntries";
import "./MessageMenu.css";

const REACTION_EMOJIS = DEFAULT_REACTION_EMOJIS;

export function MessageMenu() {
  const { overlays } = useGuildPage();
  const menu = useStore(overlays, ({ messageMenu }) => messageMenu);
  return menu && <Menu key={`${menu.x} ${menu.y} ${menu.message.id}`} menu={menu} />;
}

function Menu({ menu }: { menu: OpenMenu }) {
  const { message, image, x, y } = menu;
  const { gates, composer, overlays } = useGuildPage();
  const userId = useAuth((auth) => toId(auth.user?.id));
  const rights = useStore(gates);
  const entries = messageMenuEntries(menu, { ...rights, userId });
  const close = overlays.getState().closeMessageMenu;
  if (!entries) return null;

  const { startReply, pin, startEditing, deleteMessage, react } = composer.getState();
  const isPinned = Boolean(message.pinnedAt);
  const then = (act: () => void) => () => {
    act();
    close();
  };
  return (
    <ContextMenu x={x} y={y} className="message-menu" label="Сообщение" onClose={close}>
      {entries.canSetSpeed && <PlaybackSpeed messageId={message.id} />}
      {entries.canReply && (
        <Entry icon={<Reply />} onPress={then(() => startReply(message))}>
          Ответить
        </Entry>
      )}
      {image && (
        <Entry icon={<Download />} onPress={then(() => void saveImageFile(image.url, image.name))}>
          Сохранить изображение
        </Entry>
      )}
      {entries.canChange && (
        <>
          <Entry
            icon={isPinned ? <PinOff /> : <Pin />}
            onPress={then(() => pin(message.id, !isPinned))}
          >
            {isPinned ? "Открепить" : "Закрепить"}
          </Entry>
          <Entry icon={<Pencil />} onPress={then(() => startEditing(message))}>
            Редактировать
          </Entry>
          <Entry icon={<Trash2 />} isDanger onPress={then(() => deleteMessage(message.id))}>
            Удалить
          </Entry>
        </>
      )}
      {entries.canReact && (
        <div className="message-menu-reactions">
          {REACTION_EMOJIS.map((emoji) => (
            <button
              key={emoji}
              type="button"
              role="menuitem"
              className="menu-item"
              onClick={then(() => react(message.id, emoji))}
            >
              {emoji}
            </button>
          ))}
        </div>
      )}
    </ContextMenu>
  );
}

interface EntryProps {
  icon: ReactNode;
  isDanger?: boolean;
  onPress: () => void;
  children: ReactNode;
}

function Entry({ icon, isDanger = false, onPress, children }: EntryProps) {
  return (
    <button
      type="button"
      role="menuitem"
      className={`menu-item ${isDanger ? "is-danger" : ""}`}
      onClick={onPress}
    >
      {icon}
      {children}
    </button>
  );
}

function PlaybackSpeed({ messageId }: { messageId: number }) {
  const { overlays } = useGuildPage();
  const rate = useStore(overlays, ({ playbackRates }) => playbackRates.get(messageId) ?? 1);
  return (
    <label className="playback-speed">
      <span className="menu-title">Скорость воспроизведения</span>
      <span className="tabular">{formatPlaybackRate(rate)}</span>
      <input
        type="range"
        aria-label="Скорость воспроизведения"
        min={MIN_PLAYBACK_RATE}
        max={MAX_PLAYBACK_RATE}
        step={PLAYBACK_RATE_STEP}
        value={rate}
        onChange={({ target }) =>
          overlays
            .getState()
            .setPlaybackRate(messageId, clampPlaybackRate(target.valueAsNumber || 1))
        }
      />
    </label>
  );
}
