import type { Hono } from "hono";
import type { Id } from "../src/core/records";
import { friends } from "./accounts/friends";
import { letters } from "./accounts/letters";
import { payments } from "./accounts/payments";
import { presence } from "./accounts/presence";
import { profile } from "./accounts/profile";
import { progression } from "./accounts/progression";
import { renewal } from "./accounts/renewal";
import { signIn } from "./accounts/signIn";
import { chatAdministration } from "./admin/chats";
import { games } from "./admin/games";
import { guildAdministration } from "./admin/guilds";
import { metrics } from "./admin/metrics";
import { accountAdministration } from "./admin/people";
import { reportSection } from "./admin/reports";
import { systemLogSection } from "./admin/systemLog";
import { ticketSection } from "./admin/tickets";
import { dialogSection } from "./dialogs/section";
import { guildSection } from "./guilds/section";
import type { Api } from "./kernel/api";
import type { Gateway } from "./kernel/gateway";
import type { Service } from "./kernel/service";
import { sitePages } from "./kernel/sitePages";
import { uploads } from "./kernel/uploads";
import { linkPreviews } from "./messages/linkPreview";
import { guildStickerSection } from "./stickers/guildStickers";
import { stickerSection } from "./stickers/stickers";
import { voiceSection } from "./voice/section";

/** A section declares its endpoints, its gateway events, or both; the rest is asked of few. */
export interface Section {
  endpoints?(api: Api): void;
  events?(gateway: Gateway, service: Service): void;
  /** Pages outside "/api". */
  pages?(site: Hono, service: Service): void;
  /** Whom the user knows through this section. Those people know the user too: presence goes both ways. */
  circle?(service: Service, userId: Id): Iterable<Id>;
  /** The account is about to go: hand over or remove what it holds here. */
  accountDeleted?(service: Service, userId: Id): void;
  /** Ends what runs on ports of its own. */
  close?(service: Service): Promise<void>;
}

export const SECTIONS: Section[] = [
  signIn,
  letters,
  renewal,
  presence,
  profile,
  friends,
  progression,
  payments,
  games,
  uploads,
  sitePages,
  guildSection,
  dialogSection,
  linkPreviews,
  stickerSection,
  guildStickerSection,
  ticketSection,
  reportSection,
  accountAdministration,
  guildAdministration,
  chatAdministration,
  systemLogSection,
  metrics,
  voiceSection,
];
