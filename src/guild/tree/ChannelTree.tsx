/*
 * Draws the guild's channels grouped under their categories. The groups are worked out from the
 * guild store's categories, channels and wanted places, and one drag state made from them is
 * passed down through the blocks to the rows. Categories can be folded and take drops; channels
 * without a category stand in a plain section.
 */
import { useMemo, useState } from "react";
import { ChevronRight, Plus } from "lucide-react";
import { useStore } from "zustand";
import type { Id } from "../../core/records";
import { IconButton } from "../../ui/IconButton";
import { useGuildPage } from "../page/guildPageContext";
import { withPositions } from "../page/guildLists";
import { channelGroups } from "./channelGroups";
import type { ChannelGroup } from "./channelGroups";
import { ChannelRow } from "./ChannelRow";
import { useTreeDrag } from "./useTreeDrag";
import type { TreeDrag } from "./useTreeDrag";

/** The guild's channels under their categories. */
export function ChannelTree() {
  const { guild, gates } = useGuildPage();
  const categories = useStore(guild, (state) => state.categories);
  const channels = useStore(guild, (state) => state.channels);
  // Places that were asked for are laid over the channels before grouping, so the tree is redrawn
  // when they change even if the channels do not.
  const wantedPlaces = useStore(guild, (state) => state.wantedPlaces);
  const canCreate = useStore(gates, ({ canCreateChannels }) => canCreateChannels);

  const groups = useMemo(
    () => channelGroups(categories, withPositions(channels, wantedPlaces)),
    [categories, channels, wantedPlaces],
  );
  // The drag gets all groups, including the empty ones that are hidden below.
  const drag = useTreeDrag(groups);
  // An empty category is of use only to those who can fill it.
  const shown = groups.filter((group) => canCreate || group.channels.length > 0);

  // Reached when there are no groups at all, or when each one is empty and the viewer cannot
  // create channels.
  if (shown.length === 0) {
    return <p className="list-state">Каналов пока нет</p>;
  }
  // The fixed key "loose" allows for only one group without a category. Its heading appears only
  // when another group is shown, as there is nothing to tell it apart from otherwise.
  return shown.map((group) =>
    group.category ? (
      <CategoryBlock key={group.category.id} group={group} drag={drag} />
    ) : (
      <section key="loose" className="channel-group">
        {shown.length > 1 && (
          <h3 className="group-title channel-group-label truncate">Без категории</h3>
        )}
        <ChannelRows group={group} drag={drag} />
      </section>
    ),
  );
}

interface GroupProps {
  group: ChannelGroup;
  drag: TreeDrag;
}

function CategoryBlock({ group, drag }: GroupProps) {
  const { gates, dialogs } = useGuildPage();
  const canCreate = useStore(gates, ({ canCreateChannels }) => canCreateChannels);
  // Folding lives in the block itself: it starts open and is forgotten on unmount. The category id
  // as key keeps it with its category when the order changes.
  const [isCollapsed, setCollapsed] = useState(false);
  // The defaults satisfy the types: ChannelTree draws this block only for a group that has a
  // category.
  const { id = 0 as Id, name = "" } = group.category ?? {};
  // Without a channel id, the place means the category as a whole, so an empty category can be
  // dropped on too.
  const place = { categoryId: id };
  return (
    <section className={`channel-group ${drag.lookOf(place)}`} {...drag.over(place)}>
      <div className="channel-line">
        <h3>
          <button
            type="button"
            className="group-title channel-category"
            title={name}
            aria-expanded={!isCollapsed}
            onClick={() => setCollapsed(!isCollapsed)}
          >
            <ChevronRight aria-hidden strokeWidth={2} />
            <span className="truncate" dir="auto">
              {name}
            </span>
          </button>
        </h3>
        {canCreate && (
          <IconButton
            icon={Plus}
            label="Создать канал"
            aria-label={`Создать канал: ${name}`}
            className="channel-tool"
            onClick={() => dialogs.getState().open({ name: "new-channel", categoryId: id })}
          />
        )}
      </div>
      {group.channels.length === 0 && <p className="caption channel-note truncate">Нет каналов</p>}
      {!isCollapsed && <ChannelRows group={group} drag={drag} />}
    </section>
  );
}

/**
 * The whole group goes to each row, which needs its neighbours' ids to reorder by keyboard.
 */
function ChannelRows({ group, drag }: GroupProps) {
  return group.channels.map((channel) => (
    <ChannelRow key={channel.id} channel={channel} group={group} drag={drag} />
  ));
}
