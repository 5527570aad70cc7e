/*
 * Ties voice rooms to the state of their guilds: who may come in, what he may send there, and whom
 * the guild's lists show as present. Joining passes requirePlace before the inherited seat, and
 * guild code reaches in through the expel and refresh hooks given to hostVoice. welcome remembers
 * the standing it hands out, and a refresh compares with it to decide whether to tell, silence or
 * remove somebody.
 */
import type { Id } from "../../src/core/records";
import { memberOf } from "../guilds/access";
import { channelRights, isRunning } from "../guilds/permissions";
import { channels, guilds, type ChannelRow } from "../guilds/rows";
import { hostVoice, setVoiceUsers } from "../guilds/voiceRooms";
import type { Connection } from "../kernel/gateway";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import type { VoiceNode, VoiceNodes } from "./nodes";
import type { Room, Session } from "./rooms";
import { RoomSet, type JoinRequest, type Redirect } from "./roomSet";
import { RIGHT_TO_SEND, type Standing } from "./standing";

/** The rooms of the guilds' voice channels. */
export class GuildRooms extends RoomSet {
  readonly prefix = "voice";
  readonly key = "channelId";
  readonly absent = "Not in channel";
  /** For who rings from a room: its people have changed. */
  onChanged = (_room: Room): void => {};
  /** What each session was last told about its rights. */
  readonly #told = new WeakMap<Session, string>();

  constructor(service: Service, nodes: VoiceNodes) {
    super(service, nodes);
    hostVoice(service, {
      expel: (channelId, userId, reason) => this.#expel(channelId, userId, reason),
      refresh: (channelId, userId) => this.#refresh(channelId, userId),
    });
  }

  join(
    connection: Connection,
    at: VoiceNode | undefined,
    request: JoinRequest,
  ): Session | Redirect {
    // Checked before seat is called, so a refusal throws while nothing has been seated yet.
    this.requirePlace(request.id, connection.user.id);
    return this.seat(connection, at, request);
  }

  /** Refuses where the user may not be, and where there is no room for him. */
  requirePlace(channelId: Id, userId: Id): ChannelRow {
    const channel = channels(this.service).get(channelId);
    // A channel that doesn't exist and one of another type are refused alike.
    if (channel?.type !== "voice") throw refuse.unknown();
    if (!standingIn(this.service, channel, userId).voicePermissions.connect) {
      throw refuse.right("Нет прав для подключения к голосовому каналу.");
    }
    const { voiceParticipantLimit } = guilds(this.service).get(channel.guildId)!;
    // The user himself is left out. With a limit of 5 and five people inside, one of them counts 4
    // others and may join again, while a sixth counts 5 and is refused.
    const others = this.rooms.get(channelId)?.userIds.filter((id) => id !== userId) ?? [];
    if (others.length >= voiceParticipantLimit) throw refuse.conflict("Канал заполнен.");
    return channel;
  }

  welcome(room: Room, session: Session): Standing {
    const standing = this.standingOf(room, session.userId);
    // Kept as text because each standing is a new object, and #refresh has to compare contents.
    this.#told.set(session, JSON.stringify(standing));
    return standing;
  }

  standingOf(room: Room, userId: Id): Standing {
    // The channel may be gone while its room still stands; standingIn then grants nothing.
    return standingIn(this.service, channels(this.service).get(room.id), userId);
  }

  more(): object {
    return {};
  }

  changed(room: Room): void {
    // An empty room is dropped first but still reported below, so the guild gets an empty list and
    // open invitations from it can end.
    if (!room.userIds.length) this.rooms.delete(room.id);
    const users = room.states.map(({ userId, muted, deafened, outputMuted }) => ({
      userId,
      muted,
      deafened,
      outputMuted,
    }));
    setVoiceUsers(this.service, room.id, users);
    this.onChanged(room);
  }

  dismiss(room: Room, session: Session, reason: string): void {
    room.tell(session, "kicked", { reason, guildId: this.guildOf(room) });
  }

  guildOf(room: Room): Id | undefined {
    return channels(this.service).get(room.id)?.guildId;
  }

  #expel(channelId: Id, userId: Id, reason: string): void {
    const room = this.rooms.get(channelId);
    const session = room?.sessionOf(userId);
    // dismiss only sends the message; leaving is a step of its own. Somebody in the room without a
    // session is taken out without being told.
    if (session) this.dismiss(room!, session, reason);
    room?.leave(userId);
  }

  #refresh(channelId: Id, userId: Id): void {
    const room = this.rooms.get(channelId);
    if (!room?.has(userId)) return;
    const session = room.sessionOf(userId);
    // Read before welcome overwrites it, or no change would ever show. Without a session it stays
    // undefined, so the comparison below can't end the refresh early.
    const before = session && this.#told.get(session);
    const standing = session ? this.welcome(room, session) : this.standingOf(room, userId);
    if (JSON.stringify(standing) === before) return;
    if (session) room.tell(session, "permissions", standing);
    // The new rights are sent before he leaves, so his client still learns that connect is gone.
    if (!standing.voicePermissions.connect) return room.leave(userId);
    if (session) enforce(room, session, standing);
    return room.tellState(userId);
  }
}

/** Nobody has to rely on the client to fall silent. */
function enforce(room: Room, session: Session, { voicePermissions, deafened }: Standing): void {
  // Each track is measured by the right its own tag needs, so losing one right leaves the tracks
  // that rest on another.
  for (const { producer, tag } of session.tracks.values()) {
    if (voicePermissions[RIGHT_TO_SEND[tag]]) continue;
    // Clients keep their microphone for the day when they may speak again.
    if (tag === "audio") producer.pause();
    else room.withdraw(session, producer.id);
  }
  for (const consumer of session.peer.consumers) {
    // The flag is passed on either way, so the same loop serves when deafening begins and when it
    // ends. Video is left alone.
    if (consumer.producer.kind === "audio") consumer.silence(deafened);
  }
}

/**
 * Without a channel or a membership the four rights come out false, so callers need no check of
 * their own for strangers.
 */
function standingIn(service: Service, channel: ChannelRow | undefined, userId: Id): Standing {
  const member = channel && memberOf(service, channel.guildId, userId);
  const rights = member && channelRights(service, channel)(member);
  return {
    voicePermissions: {
      connect: rights?.has("voice.connect") ?? false,
      speak: rights?.has("voice.speak") ?? false,
      video: rights?.has("voice.video") ?? false,
      stream: rights?.has("voice.stream") ?? false,
    },
    muted: isRunning(service, member?.mutedUntil ?? null),
    deafened: isRunning(service, member?.deafenedUntil ?? null),
  };
}
