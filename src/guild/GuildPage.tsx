/*
 * Draws a guild's page in three layers: the provider supplies the stores, OpenGuild picks the
 * spinner, the failure or the frame from the guild store, and GuildFrame lays out the sidebars and
 * the channel by the window's width. Dialogs, settings and chat overlays stand beside the main
 * plane, not inside it.
 */
import type { CSSProperties } from "react";
import { useStore } from "zustand";
import { resolveMediaUrl } from "../core/people/mediaUrl";
import { LoadingIndicator } from "../ui/LoadingIndicator";
import { readableColor } from "../ui/people/readableColor";
import { COMPACT_RAIL_LAYOUT, PHONE_LAYOUT, useMediaQuery } from "../ui/useMediaQuery";
import { useVoice } from "../voice/VoiceProvider";
import { ChannelView } from "./channel/ChannelView";
import { ChatOverlays } from "../messages/ChatOverlays";
import { GuildDialogs } from "./GuildDialogs";
import { GuildSettings } from "./GuildSettings";
import { MemberSidebar } from "./members/MemberSidebar";
import { GuildFailure } from "./page/GuildFailure";
import { useGuildPage } from "./page/guildPageContext";
import { GuildPageProvider } from "./page/GuildPageProvider";
import { RefusalLine } from "./page/RefusalLine";
import { PhoneChannelBar } from "./PhoneChannelBar";
import { ChannelSidebar } from "./tree/ChannelSidebar";
import "./GuildPage.css";

/** One guild: its channels, the open one beside them, and its people. */
export default function GuildPage() {
  // OpenGuild is a component of its own because useGuildPage has to be called below the provider.
  return (
    <GuildPageProvider>
      <OpenGuild />
    </GuildPageProvider>
  );
}

function OpenGuild() {
  const { guild } = useGuildPage();
  const loading = useStore(guild, (state) => state.loading);
  const error = useStore(guild, (state) => state.error);
  // Selects only whether there is a record, so changes within it don't draw this component again.
  const exists = useStore(guild, (state) => state.guild !== null);
  // Only a load without a record shows the spinner; when a guild that is already there loads
  // again, its frame stays mounted.
  if (loading && !exists) {
    return (
      <main className="page-shell loading-page">
        <LoadingIndicator size="lg" />
      </main>
    );
  }
  // An error takes the place of the frame even if a record is held, and a finished load without a
  // record counts as a failure too.
  if (error || !exists) {
    return <GuildFailure />;
  }
  return <GuildFrame />;
}

function GuildFrame() {
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  const isCompact = useMediaQuery(COMPACT_RAIL_LAYOUT);
  const { guild, settings } = useGuildPage();
  const isCovered = useStore(settings, ({ isOpen }) => isOpen);
  const tagColor = useStore(guild, (state) => state.guild?.tagColor);
  // Only a guild with isPro gets its background; for the others both the classes and the style
  // variable below are left out.
  const background = useStore(guild, ({ guild: record }) =>
    record?.isPro ? resolveMediaUrl(record.background) : "",
  );
  const isVoice = useVoice(({ voiceMode }) => voiceMode === "full");
  // JSON.stringify puts the address in double quotes and escapes those within it, so a bracket or
  // a space can't end url(...) early.
  const style = {
    "--guild-tag-color": tagColor ? readableColor(tagColor) : undefined,
    "--guild-background": background ? `url(${JSON.stringify(background)})` : undefined,
  } as CSSProperties;
  // The settings cover the plane, which is inert meanwhile; they must stay outside it, or they
  // would be inert as well. A phone has neither sidebar here, a compact window only the channels,
  // a wider one both.
  return (
    <main className={`page-shell guild-page ${background ? "has-background" : ""}`} style={style}>
      {isPhone && !isCovered && <PhoneChannelBar />}
      <RefusalLine />
      <div
        className={`guild-plane ${background ? "has-bg" : ""} ${isVoice ? "is-voice" : ""}`}
        inert={isCovered}
      >
        {!isPhone && (
          <aside className="panel">
            <ChannelSidebar />
          </aside>
        )}
        <ChannelView />
        {!isPhone && !isCompact && (
          <aside className="panel">
            <MemberSidebar />
          </aside>
        )}
      </div>
      <ChatOverlays />
      <GuildDialogs />
      <GuildSettings />
    </main>
  );
}
