/*
 * Draws the user's pins and the button for the menu that changes them, both working on one store.
 * Stored pins are matched with the current candidates before drawing, so a renamed friend appears
 * under the new name. A pressed server leads straight to its page; a friend needs a request for
 * the dialog first, and its answer counts only while that press is still awaited.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { matchPath, useLocation } from "react-router";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { openDirectDialog } from "../../core/api/dialogs";
import type { Id } from "../../core/records";
import { useUserId } from "../../core/session/AuthProvider";
import { Avatar } from "../../ui/Avatar";
import { IconButton } from "../../ui/IconButton";
import { isRepeated } from "../../ui/pressGuard";
import { useAwaitedPress } from "../../ui/useAwaitedPress";
import { useGoTo } from "../../ui/useGoTo";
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
  // Made once per mount and kept here, above `PinBar`, so the store outlives the bar when a call
  // hides it. The open menu belongs to the bar and is gone afterwards.
  const [store] = useState(() => createQuickAccessStore(userId));

  // The call panel takes the place of the pins.
  return useIsCallPanelVisible() ? null : <PinBar store={store} />;
}

/**
 * A server's pin is active on its page and on addresses below it. `matchPath` compares whole
 * segments, so with `end: false` the pin of guild 1 matches `/guilds/1/x` but not `/guilds/12`.
 */
function PinBar({ store }: { store: StoreApi<QuickAccessState> }) {
  const pins = useStore(store, (state) => state.pins);
  const candidates = useQuickAccessCandidates(store);
  const { isOpen, close, areaRef, opener } = usePopup();
  const { pathname } = useLocation();
  return (
    <div className="quick-access">
      <div ref={wheelSideways} className="quick-access-pins">
        {pins.map((stored, index) => {
          // Refreshed for drawing only; the stored pin is not changed here.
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
              onPress={close}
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
  /**
   * Runs on each press, even a repeated one that opens nothing.
   */
  onPress: () => void;
}

function PinButton({ pin, isActive, onPress }: PinButtonProps) {
  const [isOpening, setOpening] = useState(false);
  const awaitAnswer = useAwaitedPress();
  const goTo = useGoTo();
  const isGuild = pin.kind === "guild";
  const title = `${KIND_NAMES[pin.kind]}: ${pin.label}`;

  // Closes the menu, marks the pin busy, finds the path and goes there if nothing else has taken
  // over meanwhile. Each press gets its own `isAwaited`, so an old answer can't pass for a newer
  // one.
  async function open(): Promise<void> {
    onPress();
    if (isRepeated()) return;
    // Taken before the first `await`, so that whatever the user does during the request can end
    // this wait. The callback clears the busy mark, because the code after the check below won't
    // run then.
    const isAwaited = awaitAnswer(() => setOpening(false));
    setOpening(true);
    const path = isGuild ? `/guilds/${pin.refId}` : await dialogPathOf(pin.refId);
    // Without this check, a slow dialog would lead the user away from a page opened later.
    if (!isAwaited()) return;
    setOpening(false);
    await goTo(path);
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

/**
 * Turns each outcome into a path, so `open` needs no error handling for the request: id 40 gives
 * `/dm/40`, and no id gives the list of dialogs.
 */
async function dialogPathOf(userId: Id): Promise<string> {
  try {
    // Awaited inside the `try`, so a refused request ends in the `catch` below and not in the
    // caller.
    const dialogId = await openDirectDialog(userId);
    return dialogId === null ? "/dm" : `/dm/${dialogId}`;
  } catch {
    // The friend may have been removed: the list of friends shows it.
    return "/dm?view=friends";
  }
}
