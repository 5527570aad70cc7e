import type { GuildMessage, Id } from "../../core/records";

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

  readonly openChannelsSheet: () => void;
  readonly openMembersSheet: () => void;
  readonly closeSheets: () => void;
  readonly openMessageMenu: (menu: MessageMenu) => void;
  readonly closeMessageMenu: () => void;
  readonly openLightbox: (src: string, alt: string) => void;
  readonly closeLightbox: () => void;
  readonly setPlaybackRate: (messageId: Id, rate: number) => void;
  /** Another channel or guild is open now. */
  readonly channelChanged: () => void;
}
