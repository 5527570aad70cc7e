import { useState } from "react";
import type { DragEvent } from "react";
import { useGuildPage } from "../page/guildPageContext";
import type { ChannelGroup } from "./channelGroups";
import { planDrop } from "./treeDrop";
import type { Dragged, DropPlace, TreeDrop } from "./treeDrop";

const VOICE_MEMBER_DRAG_MIME = "application/x-velmora-voice-member";

export interface TreeDrag {
  readonly isDragged: (one: Partial<Dragged>) => boolean;
  /** How a place looks where letting go would change something. */
  readonly lookOf: (place: DropPlace) => string;
  readonly begin: (event: DragEvent, dragged: Dragged) => void;
  readonly end: () => void;
  /** Handlers for a place in the tree. A channel's own keep the category around it out of the matter. */
  readonly over: (place: DropPlace) => {
    onDragOver: (event: DragEvent) => void;
    onDragLeave: (event: DragEvent) => void;
    onDrop: (event: DragEvent) => void;
  };
}

/** How managers arrange the channels with the pointer, and move people from one to another. */
export function useTreeDrag(groups: readonly ChannelGroup[]): TreeDrag {
  const { guild } = useGuildPage();
  const [dragged, setDragged] = useState<Dragged | null>(null);
  const [target, setTarget] = useState<DropPlace | null>(null);

  const end = (): void => {
    setDragged(null);
    setTarget(null);
  };

  // Only what was taken hold of here: any text dragged over the page could hold a number.
  const plan = (place: DropPlace): TreeDrop | null => dragged && planDrop(groups, dragged, place);

  function carryOut(drop: TreeDrop): void {
    const { moveChannel, reorderChannels, moveVoiceMember } = guild.getState();
    if ("voiceMove" in drop) moveVoiceMember(drop.voiceMove);
    else if ("order" in drop) void reorderChannels(drop.order);
    else if (dragged && "channelId" in dragged) void moveChannel(dragged.channelId, drop.moveTo);
  }

  return {
    isDragged: (one) =>
      dragged !== null &&
      Object.entries(one).every(([key, id]) => (dragged as Record<string, unknown>)[key] === id),
    lookOf(place) {
      if (!isSamePlace(target, place)) return "";
      return dragged && "userId" in dragged ? "is-voice-target" : "is-drop-target";
    },
    begin(event, next) {
      // A row is a link, whose address would travel along.
      event.dataTransfer.clearData();
      if ("userId" in next) {
        event.dataTransfer.setData(VOICE_MEMBER_DRAG_MIME, JSON.stringify(next));
      } else {
        event.dataTransfer.setData("text/plain", String(next.channelId));
      }
      event.dataTransfer.effectAllowed = "move";
      setDragged(next);
    },
    end,
    over: (place) => ({
      onDragOver(event) {
        if (!dragged) return;
        event.stopPropagation();
        const drop = plan(place);
        if (drop) event.preventDefault();
        const next = drop && "moveTo" in drop ? { categoryId: drop.moveTo } : drop && place;
        setTarget((held) => (isSamePlace(held, next) ? held : next));
      },
      onDragLeave(event) {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setTarget(null);
      },
      onDrop(event) {
        if (!dragged) return;
        event.preventDefault();
        event.stopPropagation();
        const drop = plan(place);
        if (drop) carryOut(drop);
        end();
      },
    }),
  };
}

function isSamePlace(left: DropPlace | null, right: DropPlace | null): boolean {
  return left?.categoryId === right?.categoryId && left?.channelId === right?.channelId;
}
