/*
 * Loads the code of the settings once they have been opened for the first time, with a modal for
 * waiting or failure until it is there. From then on the view stays mounted, and closing only
 * turns its open flag off. The focus is remembered at opening and given back at closing.
 */
import { useEffect, useLayoutEffect, useRef } from "react";
import { useStore } from "zustand";
import type { ServerSettingsProps } from "../server-settings/ServerSettingsModal";
import { clientPart, useClientPart } from "../ui/clientPart";
import { Modal } from "../ui/Modal";
import { ListState } from "../ui/states/ListState";
import { useGuildPage } from "./page/guildPageContext";

/**
 * Kept outside the component, so the hook and the retry button work on the same part.
 */
const serverSettings = clientPart<ServerSettingsProps>(
  "server-settings-modal",
  () => import("../server-settings/ServerSettingsModal"),
);

/** The settings of the open guild. They come when they are first opened. */
export function GuildSettings() {
  const { guild, settings } = useGuildPage();
  const guildId = useStore(guild, (state) => state.guildId);
  const { isOpen, wasOpened, leaveRequests, close } = useStore(settings);
  const { View, failed } = useClientPart(serverSettings, wasOpened);
  useWayBack(isOpen);
  if (!wasOpened) return null;
  // The key mounts the view anew for another guild, so nothing typed for one is carried into the
  // next.
  if (View) {
    return (
      <View
        key={guildId}
        open={isOpen}
        guild={guild}
        fullPage
        requestLeaveOpenToken={leaveRequests}
        onClose={close}
      />
    );
  }
  // Whoever closes while the code is still loading sees no modal, though wasOpened keeps the part
  // wanted.
  return (
    isOpen && (
      <Modal onClose={close}>
        <ListState
          loading={!failed}
          loadingLabel="Загрузка настроек сервера..."
          error={failed ? "Не удалось загрузить настройки сервера." : null}
          onRetry={() => void serverSettings.load()}
          isEmpty
          empty={null}
        >
          {null}
        </ListState>
      </Modal>
    )
  );
}

/** The keyboard goes on where the settings were asked for, which may have been long before they came. */
function useWayBack(isOpen: boolean): void {
  const opener = useRef<Element | null>(null);
  // A layout effect runs before the ordinary effects of the same commit, so one of those can't
  // move the focus before it is noted.
  useLayoutEffect(() => {
    if (isOpen) opener.current = document.activeElement;
  }, [isOpen]);
  useEffect(() => {
    if (!isOpen) return undefined;
    // Runs when isOpen turns false, and also when the page goes while the settings are open. The
    // instanceof check passes over null and elements that aren't HTML.
    return () => {
      if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true });
    };
  }, [isOpen]);
}
