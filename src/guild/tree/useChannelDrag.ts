import { useState } from "react";
import type { DragEvent } from "react";
import type { Channel, Id } from "../../core/records";
import { useGuildPage } from "../page/guildPageContext";
import { planDrop } from "./channelDrop";
import type { ChannelDrop, DropPlace } from "./channelDrop";
import type { ChannelGroup } from "./channelGroups";

export interface ChannelDrag {
  readonly draggedId: Id | null;
  /** Where letting go would change something. */
  readonly target: DropPlace | null;
  readonly begin: (event: DragEvent, channel: Channel) => void;
  readonly end: () => void;
  /** Handlers for a place in the tree. A row's own keep the category around it out of the matter. */
  readonly over: (place: DropPlace) => {
    onDragOver: (event: DragEvent) => void;
    onDragLeave: (event: DragEvent) => void;
    onDrop: (event: DragEvent) => void;
  };
}

/** How managers arrange the channels with the pointer. */
export function useChannelDrag(groups: readonly ChannelGroup[]): ChannelDrag {
  const { guild } = useGuildPage();
  const [draggedId, setDraggedId] = useState<Id | null>(null);
  const [target, setTarget] = useState<DropPlace | null>(null);

  const end = (): void => {
    setDraggedId(null);
    setTarget(null);
  };

  // Only what was taken hold of here: any text dragged over the page could hold a number.
  const plan = (place: DropPlace): ChannelDrop | null =>
    draggedId === null ? null : planDrop(groups, draggedId, place);

  return {
    draggedId,
    target,
    begin(event, channel) {
      // The row is a link, whose address would travel along.
      event.dataTransfer.clearData();
      event.dataTransfer.setData("text/plain", String(channel.id));
      event.dataTransfer.effectAllowed = "move";
      setDraggedId(channel.id);
    },
    end,
    over: (place) => ({
      onDragOver(event) {
        if (draggedId === null) return;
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
        if (draggedId === null) return;
        event.preventDefault();
        event.stopPropagation();
        const drop = plan(place);
        if (drop && "moveTo" in drop) void guild.getState().moveChannel(draggedId, drop.moveTo);
        else if (drop) void guild.getState().reorderChannels(drop.order);
        end();
      },
    }),
  };
}

function isSamePlace(left: DropPlace | null, right: DropPlace | null): boolean {
  return left?.categoryId === right?.categoryId && left?.channelId === right?.channelId;
}
