/*
 * Makes one page object when the provider mounts and hands its stores and its chat to the children
 * through two contexts. The address drives it: the guild id comes from the path, the linked
 * channel and the wish for the settings from the query. Effects run in the order they stand in, so
 * on mounting the page has started before a guild opens and a link reaches it.
 */
import { useContext, useEffectEvent, useLayoutEffect, useState } from "react";
import type { ReactNode } from "react";
import { useParams, useSearchParams } from "react-router";
import { socket } from "../../core/gateway/socket";
import { NotificationsContext } from "../../core/notices/NotificationsProvider";
import { toId } from "../../core/recordFields";
import { AuthContext } from "../../core/session/AuthProvider";
import { ChatContext } from "../../messages/chatContext";
import { useOutbox } from "../../messages/outbox/OutboxProvider";
import { useCallUiStore } from "../../voice/CallUiProvider";
import { useVoiceStore } from "../../voice/VoiceProvider";
import { createGuildPage } from "./createGuildPage";
import { GuildPageContext } from "./guildPageContext";

/** Opens the guild and the channel that the address names, for the views inside. */
export function GuildPageProvider({ children }: { children: ReactNode }) {
  const session = useContext(AuthContext);
  const notices = useContext(NotificationsContext);
  const voice = useVoiceStore();
  const callUi = useCallUiStore();
  const outbox = useOutbox();
  if (!session) throw new Error("The guild page needs AuthProvider above it.");
  const [page] = useState(() =>
    createGuildPage({
      session,
      notices,
      voice,
      callUi,
      outbox,
      gateway: socket,
    }),
  );

  const guildId = toId(useParams().id);
  const [query, setQuery] = useSearchParams();
  const linkedChannelId = toId(query.get("channel"));
  const wantsSettings = Boolean(query.get("settings"));
  // Deletes from the query object itself, so two names dropped after one render add up: when the
  // link and the settings are done together, the second setQuery carries neither. With replace,
  // the back button does not return to a spent link.
  const forget = useEffectEvent((name: string) => {
    query.delete(name);
    setQuery(query, { replace: true });
  });

  // Ahead of drawing, so that one guild never shows under the address of another.
  useLayoutEffect(() => page.start(), [page]);
  useLayoutEffect(() => page.openGuild(guildId), [page, guildId]);
  useLayoutEffect(() => {
    page.followLink(
      linkedChannelId === null
        ? null
        : { channelId: linkedChannelId, onOver: () => forget("channel") },
    );
  }, [page, linkedChannelId]);
  // The name goes as soon as it is heard, so wantsSettings turns false and a later address with it
  // runs this again.
  useLayoutEffect(() => {
    if (!wantsSettings) return;
    page.stores.settings.getState().open();
    forget("settings");
  }, [page, wantsSettings]);

  return (
    <GuildPageContext value={page.stores}>
      <ChatContext value={page.chat}>{children}</ChatContext>
    </GuildPageContext>
  );
}
