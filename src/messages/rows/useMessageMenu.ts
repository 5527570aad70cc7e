import type { KeyboardEvent, MouseEvent } from "react";
import { toId } from "../../core/recordFields";
import type { GuildMessage } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { useGuildPage } from "../../guild/page/guildPageContext";
import type { MessageMenu } from "../overlaysStore";
import { messageMenuEntries } from "./messageMenuEntries";

/**
 * Opens a message's menu with the platform's gesture, or with Enter on the message itself; with the
 * picture that the gesture met, when there is one.
 */
export function useMessageMenu(message: GuildMessage, image?: MessageMenu["image"]) {
  const { gates, overlays } = useGuildPage();
  const userId = useAuth((auth) => toId(auth.user?.id));

  function open(x: number, y: number): boolean {
    if (!messageMenuEntries({ message, image }, { ...gates.getState(), userId })) return false;
    overlays.getState().openMessageMenu({ x, y, message, image });
    return true;
  }

  return {
    onContextMenu: (event: MouseEvent): void => {
      if (!open(event.clientX, event.clientY)) return;
      event.preventDefault();
      event.stopPropagation();
    },
    onKeyDown: (event: KeyboardEvent): void => {
      if (event.key !== "Enter" || event.target !== event.currentTarget || image) return;
      const { left, top } = event.currentTarget.getBoundingClientRect();
      if (open(left, top)) event.preventDefault();
    },
  };
}
