import type { ChangedParts } from "./changedParts";
import type { Places } from "../../core/guilds/ordersInTurn";
import type {
  Channel,
  ChannelCategory,
  Guild,
  GuildMember,
  Id,
  PermissionKey,
  Role,
} from "../../core/records";

type PermissionSet = ReadonlySet<PermissionKey>;

/** Someone in a voice channel, with whatever else the service tells of him. */
export interface VoiceOccupant {
  userId: Id;
  muted?: boolean | null;
  deafened?: boolean | null;
  outputMuted?: boolean | null;
}

/**
 * The open guild: what the service tells of it and which of its channels is open. One store lives as
 * long as the page, also when the reader moves on to another guild.
 */
export interface GuildState {
  /** Null until the first guild is opened. */
  readonly guildId: Id | null;
  readonly guild: Guild | null;
  readonly categories: readonly ChannelCategory[];
  /** Only those the user may see, one for each id; the tree decides the order. */
  readonly channels: readonly Channel[];
  /** Where the user has put channels, as long as the service doesn't know it. */
  readonly wantedPlaces: Places | null;
  readonly roles: readonly Role[];
  readonly members: readonly GuildMember[];
  /** Once they are known, a failed reading leaves them as they were. */
  readonly membersState: "loading" | "known" | "failed";
  readonly guildPermissions: PermissionSet;
  /** Of the open channel; null until the service has told them. */
  readonly channelPermissions: PermissionSet | null;
  /**
   * The very record stays while a reload finds the channel again, so that nothing in it begins anew.
   * For a name that may have changed since, `openChannelOf` gives the newest record.
   */
  readonly activeChannel: Channel | null;
  readonly voiceUsersByChannel: ReadonlyMap<Id, readonly VoiceOccupant[]>;
  readonly loading: boolean;
  /** Why the guild can't be opened; stands in place of the whole page. */
  readonly error: string | null;
  /** Why the last change was refused. Stands above the page until the next one begins. */
  readonly refusal: string | null;

  /**
   * Loads another guild; everything of the one before is gone at once, its late answers included.
   * Null is an address that names none.
   */
  readonly openGuild: (guildId: Id | null) => void;
  /** Ends the subscription and drops whatever is still under way. */
  readonly close: () => void;
  readonly setRefusal: (refusal: string | null) => void;
  readonly setActiveChannel: (channel: Channel | null) => void;
  /**
   * Any number of calls during a reload lead to one more; what was loaded stays when it fails. The members are read
   * anew too, unless they have not changed.
   */
  readonly refreshGuild: (changed?: { people?: boolean }) => Promise<void>;
  /** Of what events tell: only what has changed, and the members at a pace. */
  readonly refreshChanged: (changes: ChangedParts) => Promise<void>;
  /** For whoever waits to see a member's change. */
  readonly refreshMembers: () => Promise<void>;
  readonly refreshCategories: () => Promise<void>;
  readonly refreshPermissions: () => Promise<void>;
  /**
   * Sends what takes the guild from the user: his leaving it, or its end. The news comes before the
   * reply, and the page stays as it is meanwhile. Fails with the refusal.
   */
  readonly partWith: (request: () => Promise<void>) => Promise<void>;
  /** Lays the service's answer to a change over the record held. */
  readonly updateGuild: (changes: Partial<Guild>) => void;
  /** Also takes a channel away that the user may not see any more. */
  readonly upsertChannel: (channel: Channel) => void;
  /** The first channel left opens when it was the open one. */
  readonly removeChannel: (channelId: Id) => void;
  readonly upsertCategory: (category: ChannelCategory) => void;
}

export function openChannelOf({
  activeChannel,
  channels,
}: Pick<GuildState, "activeChannel" | "channels">): Channel | null {
  return channels.find(({ id }) => id === activeChannel?.id) ?? activeChannel;
}
