import type { KeyboardEvent, MouseEvent } from "react";
import type { Message } from "../../core/records";
import type { MenuPoint } from "../../ui/menu/menuPlace";
import { menuPointOf } from "../../ui/menu/useMenu";
import { useChat } from "../chatContext";
import type { OpenMessageMenu } from "../overlaysStore";
import { messageMenuEntries } from "./messageMenuEntries";

/**
 * Opens a message's menu with the platform's gesture, or with Enter on the message itself; with the
 * picture that the gesture met, when there is one.
 */
export function useMessageMenu(message: Message, image?: OpenMessageMenu["image"]) {
  const chat = useChat();

  function open(at: MenuPoint): boolean {
    if (messageMenuEntries({ message, image }, chat).length === 0) return false;
    chat.overlays.getState().openMessageMenu({ at, message, image });
    return true;
  }

  return {
    onContextMenu: (event: MouseEvent): void => {
      if (!open(menuPointOf(event))) return;
      event.preventDefault();
      event.stopPropagation();
    },
    onKeyDown: (event: KeyboardEvent): void => {
      if (event.key !== "Enter" || event.target !== event.currentTarget || image) return;
      // Held down since it has saved the message's new words.
      if (event.repeat) return;
      const { left, top } = event.currentTarget.getBoundingClientRect();
      if (open({ x: left, y: top })) event.preventDefault();
    },
  };
}
