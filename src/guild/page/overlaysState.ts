import type { Channel, GuildMessage, Id } from "../../core/records";

export interface MessageMenu {
  /** Where the pointer was, in the window. */
  x: number;
  y: number;
  message: GuildMessage;
  /** The picture it was opened on. */
  image?: { url: string; name: string };
}

/** What lies over the guild page. At most one message menu, one viewer and one sheet are open. */
export interface OverlaysState {
  readonly channelsSheetOpen: boolean;
  readonly membersSheetOpen: boolean;
  readonly messageMenu: MessageMenu | null;
  readonly lightbox: { src: string; alt: string } | null;
  /** Message id to the speed chosen for its sound; forgotten when another channel opens. */
  readonly playbackRates: ReadonlyMap<Id, number>;

  openChannelsSheet(): void;
  openMembersSheet(): void;
  closeSheets(): void;
  openMessageMenu(menu: MessageMenu): void;
  closeMessageMenu(): void;
  openLightbox(src: string, alt: string): void;
  closeLightbox(): void;
  setPlaybackRate(messageId: Id, rate: number): void;
  /** Another channel or guild is open now. */
  channelChanged(channel: Channel | null): void;
}
