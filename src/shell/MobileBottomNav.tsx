/*
 * Draws the phone's bottom bar and, above it, a way back to a running call. The address decides
 * which section is marked; a press goes through useGoTo. The badge and the prompt are components
 * of their own that read the notices, the direct call and the voice room, so the bar itself reads
 * none of these.
 */
import { House, MessagesSquare, Phone, Server, Settings, Store } from "lucide-react";
import { useId } from "react";
import { matchPath, useLocation } from "react-router";
import { useDmCall } from "../calls/dmCallContext";
import { useNotifications } from "../core/notices/NotificationsProvider";
import { useGoTo } from "../ui/useGoTo";
import { useVoice } from "../voice/VoiceProvider";
import { resolveReturnToCall } from "./call/callPlace";
import { useGoToCall } from "./call/useGoToCall";
import "./MobileBottomNav.css";

/**
 * The order here is the order on the screen. The key "dm" also decides which button bears the
 * badge.
 */
const SECTIONS = [
  { key: "home", path: "/homepage", Icon: House, label: "Главная" },
  { key: "dm", path: "/dm", Icon: MessagesSquare, label: "Чаты" },
  { key: "guilds", path: "/guilds", Icon: Server, label: "Серверы" },
  { key: "store", path: "/store", Icon: Store, label: "Store" },
  { key: "settings", path: "/settings", Icon: Settings, label: "Настройки" },
] as const;

export function MobileBottomNav() {
  const { pathname, search } = useLocation();
  const goTo = useGoTo();
  // Ties the badge to its button as a description, so the button's name stays "Чаты" whatever the
  // count.
  const badgeId = useId();
  // Compares the whole address, query included: on "/dm/7" a press on "/dm" doesn't scroll but
  // goes to the list.
  const show = (path: string): void => {
    // Whoever is there already is led to its top.
    if (pathname + search === path) window.scrollTo(0, 0);
    void goTo(path);
  };
  return (
    <>
      <ReturnToCallPrompt />
      <nav className="mobile-nav" aria-label="Основная навигация">
        {SECTIONS.map(({ key, path, Icon, label }) => {
          // With end: false the beginning is enough, so "/dm/7" marks "Чаты" and "/guilds/5" marks
          // "Серверы".
          const isActive = matchPath({ path, end: false }, pathname) !== null;
          return (
            <button
              key={key}
              type="button"
              className={`mobile-nav-item ${isActive ? "is-active" : ""}`}
              title={label}
              aria-label={label}
              aria-describedby={key === "dm" ? badgeId : undefined}
              aria-current={isActive ? "page" : undefined}
              onClick={() => show(path)}
            >
              <span className="relative">
                <Icon aria-hidden size={20} strokeWidth={1.75} />
                {key === "dm" && <UnreadBadge id={badgeId} />}
              </span>
              <span className="mobile-nav-label truncate">{label}</span>
            </button>
          );
        })}
      </nav>
    </>
  );
}

/** Counts what can be read behind the button; other notices have no list on a phone. */
function UnreadBadge({ id }: { id: string }) {
  // At zero nothing is drawn, and the button's aria-describedby then points to no element, which
  // leaves it without a description.
  const unreadCount = useNotifications((notices) => notices.getDialogsUnreadCount());
  return unreadCount > 0 ? (
    <span id={id} className="badge">
      {unreadCount}
    </span>
  ) : null;
}

function ReturnToCallPrompt() {
  const { pathname } = useLocation();
  const call = useDmCall(({ callState }) => callState);
  // Null for a call between two and when there is no dialog; only a group lends its title to the
  // prompt.
  const groupTitle = useDmCall(({ dialog, callTitle }) => (dialog?.isGroup ? callTitle : null));
  const voice = useVoice(({ voiceChannel, voiceConnected, voiceLeft, voiceFailed }) => ({
    voiceChannel,
    voiceConnected,
    voiceLeft,
    voiceFailed,
  }));
  const isRoomOpen = useVoice(({ voiceMode }) => voiceMode === "full");
  const goToCall = useGoToCall();
  // Weighs the direct call and the voice room together, so there is at most one prompt. All hooks
  // stand above the returns that follow, as their order must not change between renders.
  const prompt = resolveReturnToCall(call, voice, groupTitle);
  if (!prompt) return null;
  // Without a channel to focus, being at the path is enough to hide the prompt. With one, the path
  // doesn't count: the prompt stays until the room is shown in full.
  const { path, focusChannelId } = prompt;
  // Whoever is there needs the room more than a way to it.
  if (focusChannelId === null ? matchPath(path, pathname) : isRoomOpen) return null;
  return (
    <button type="button" className="return-to-call" onClick={() => goToCall(prompt)}>
      <Phone aria-hidden size={20} strokeWidth={1.75} />
      <span className="row-text">
        <b className="truncate">{prompt.label}</b>
        <span className="truncate">{prompt.sublabel}</span>
      </span>
    </button>
  );
}
