import { Plus } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { matchPath, useLocation } from "react-router";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { openDirectDialog } from "../../core/api/dialogs";
import type { Id } from "../../core/records";
import { useUserId } from "../../core/session/AuthProvider";
import { Avatar } from "../../ui/Avatar";
import { IconButton } from "../../ui/IconButton";
import { useGoTo } from "../../ui/useGoTo";
import { useOwnStep } from "../../ui/useOwnStep";
import { usePopup } from "../../ui/usePopup";
import { wheelSideways } from "../../ui/wheelSideways";
import { useIsCallPanelVisible } from "../call/callPresence";
import { QuickAccessMenu } from "./QuickAccessMenu";
import { freshPin } from "./quickAccessCandidates";
import { KIND_NAMES } from "./quickAccessPin";
import type { QuickAccessItem } from "./quickAccessPin";
import { createQuickAccessStore } from "./quickAccessStore";
import type { QuickAccessState } from "./quickAccessStore";
import { useQuickAccessCandidates } from "./useQuickAccessCandidates";
import "./QuickAccess.css";

/** Up to six friends and servers of the user's choice, and the menu that pins them. */
export function QuickAccess() {
  const userId = useUserId();
  const [store] = useState(() => createQuickAccessStore(userId));

  // The call panel takes the place of the pins.
  return useIsCallPanelVisible() ? null : <PinBar store={store} />;
}

function PinBar({ store }: { store: StoreApi<QuickAccessState> }) {
  const pins = useStore(store, (state) => state.pins);
  const candidates = useQuickAccessCandidates(store);
  const { isOpen, close, areaRef, opener } = usePopup();
  const openPin = useOpenPin();
  const { pathname } = useLocation();
  return (
    <div className="quick-access">
      <div ref={wheelSideways} className="quick-access-pins">
        {pins.map((stored, index) => {
          const pin = freshPin(stored, candidates);
          return (
            <PinButton
              // Storage may hold the same friend twice.
              key={`${index}:${pin.id}`}
              pin={pin}
              isActive={
                pin.kind === "guild" &&
                matchPath({ path: `/guilds/${pin.refId}`, end: false }, pathname) !== null
              }
              onOpen={() => {
                close();
                return openPin(pin);
              }}
            />
          );
        })}
      </div>
      <div ref={areaRef}>
        <IconButton
          {...opener}
          icon={Plus}
          size={20}
          label="Добавить быстрый доступ"
          className="taskbar-button"
        />
        {isOpen && <QuickAccessMenu store={store} />}
      </div>
    </div>
  );
}

interface PinButtonProps {
  pin: QuickAccessItem;
  isActive: boolean;
  onOpen: () => Promise<void>;
}

function PinButton({ pin, isActive, onOpen }: PinButtonProps) {
  const [isOpening, setOpening] = useState(false);
  const isGuild = pin.kind === "guild";
  const title = `${KIND_NAMES[pin.kind]}: ${pin.label}`;

  async function open(): Promise<void> {
    setOpening(true);
    await onOpen();
    setOpening(false);
  }

  return (
    <button
      type="button"
      className="quick-access-pin"
      title={title}
      aria-label={title}
      aria-current={isActive ? "page" : undefined}
      aria-busy={isOpening}
      data-takes-keyboard
      onClick={() => void open()}
    >
      <Avatar
        image={pin.avatar}
        name={pin.label}
        fallback={isGuild ? "S" : "U"}
        className={isGuild ? "is-guild" : ""}
      >
        <span className="quick-access-kind" aria-hidden>
          {isGuild ? "S" : "D"}
        </span>
      </Avatar>
    </button>
  );
}

function useOpenPin(): (pin: QuickAccessItem) => Promise<void> {
  const goTo = useGoTo();
  const ownStep = useOwnStep();
  // Opening a dialog takes a request. Its late answer must not replace a page that was opened meanwhile.
  const wanted = useRef<QuickAccessItem | null>(null);
  useEffect(() => () => void (wanted.current = null), [ownStep]);

  return async (pin) => {
    wanted.current = pin;
    const path = pin.kind === "guild" ? `/guilds/${pin.refId}` : await dialogPathOf(pin.refId);
    if (wanted.current === pin) {
      await goTo(path);
    }
  };
}

async function dialogPathOf(userId: Id): Promise<string> {
  try {
    const dialogId = await openDirectDialog(userId);
    return dialogId === null ? "/dm" : `/dm/${dialogId}`;
  } catch {
    // The friend may have been removed: the list of friends shows it.
    return "/dm?view=friends";
  }
}
