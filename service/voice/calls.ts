import { randomUUID } from "node:crypto";
import {
  CALLER_EXPECTED_MS,
  HANGING_UP_MS,
  SERVICE_RING_TIMEOUT_MS,
} from "../../src/core/dialogs/callTimes";
import type { Id } from "../../src/core/records";
import { isBlockedBy } from "../accounts/blocks";
import { onBlocked } from "../accounts/friends";
import { summaryById } from "../accounts/users";
import { hostCalls, setCall } from "../dialogs/calls";
import { dialogs, enterDialog, participantIds, type DialogRow } from "../dialogs/rows";
import type { Connection } from "../kernel/gateway";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import { isoNow } from "../kernel/time";
import type { VoiceNode, VoiceNodes } from "./nodes";
import type { Room, Session } from "./rooms";
import { RoomSet, type JoinRequest, type Redirect } from "./roomSet";
import { FREE, type Standing } from "./standing";

/** A call that runs or is being placed. */
interface Call {
  id: string;
  callerId: Id;
  /** Who has been called and hasn't answered yet. */
  ringing: Set<Id>;
  /** While one of two is gone and may come back. */
  stopWaiting(): void;
}

interface Invitation {
  dialogId: Id;
  callId: string;
  callType: "audio" | "video" | "screen";
  upgradeFromDialogId?: Id | null;
}

interface Named {
  dialogId: Id;
  callId?: string | null;
}

/** The calls of the dialogs. */
export class Calls extends RoomSet {
  readonly prefix = "dm.voice";
  readonly key = "dialogId";
  readonly absent = "Not in call";
  readonly #calls = new Map<Id, Call>();

  constructor(service: Service, nodes: VoiceNodes) {
    super(service, nodes);
    hostCalls(service, (dialogId, userId) => this.#expel(dialogId, userId));
    onBlocked(service, (byId, userId) => this.#part(byId, userId));
  }

  join(
    connection: Connection,
    at: VoiceNode | undefined,
    request: JoinRequest,
  ): Session | Redirect {
    const { id, callId } = request;
    const { dialog } = enterDialog(connection, id);
    const present = this.sessionOf(connection, id);
    // Clients join again just to read the lists, but for those whose call has been moved away and back.
    if (present && !this.rooms.get(id)!.isExpected(present.userId)) return present;
    if (!this.rooms.has(id) && this.#isUnwanted(dialog, connection.user.id)) {
      throw refuse.right("Пользователь не принимает от вас звонки.");
    }
    const isNew = !this.#calls.has(id);
    const call = this.#open(id, callId ?? randomUUID(), connection.user.id);
    try {
      const session = this.seat(connection, at, request);
      if (!("redirect" in session)) call.stopWaiting();
      return session;
    } finally {
      // The call begins on the other node, or not at all.
      if (isNew && !this.rooms.has(id)) this.#calls.delete(id);
    }
  }

  welcome(room: Room): object {
    return { callId: this.#calls.get(room.id)?.id, states: room.states };
  }

  standingOf(): Standing {
    return FREE;
  }

  more(room: Room): object {
    return { callId: this.#calls.get(room.id)?.id };
  }

  changed(room: Room): void {
    if (!room.userIds.length) this.rooms.delete(room.id);
    const callId = this.#calls.get(room.id)?.id ?? null;
    setCall(this.service, { dialogId: room.id, userIds: room.userIds, callId });
  }

  dismiss(room: Room, session: Session, reason: string): void {
    room.tell(session, "end", { voiceSessionId: session.id, reason });
  }

  override leave(room: Room, userId: Id): void {
    const isPair = !dialogs(this.service).get(room.id)?.isGroup;
    room.leave(userId, isPair);
    if (!room.userIds.length) return this.#end(room.id);
    const call = this.#calls.get(room.id);
    if (isPair && call) {
      call.stopWaiting();
      call.stopWaiting = this.service.after(HANGING_UP_MS, () => this.#end(room.id));
    }
    return undefined;
  }

  /** Rings for everybody in the dialog who is neither in the call nor called already. */
  invite(
    connection: Connection,
    { dialogId, callId, callType, upgradeFromDialogId }: Invitation,
  ): void {
    const { dialog } = enterDialog(connection, dialogId);
    const fromUserId = connection.user.id;
    const call = this.#open(dialogId, callId, fromUserId);
    const present = [fromUserId, call.callerId, ...(this.rooms.get(dialogId)?.userIds ?? [])];
    const called = participantIds(dialog).filter(
      (id) =>
        !present.includes(id) &&
        !call.ringing.has(id) &&
        !isBlockedBy(this.service, id, fromUserId),
    );
    for (const id of called) call.ringing.add(id);
    // They find it in their lists, though nobody has written there.
    if (called.length > 0) dialog.lastMessageAt ??= isoNow(this.service);
    this.service.gateway.toUsers(called, "dm.voice.invite", {
      dialogId,
      fromUserId,
      fromUser: summaryById(this.service, fromUserId),
      callId: call.id,
      callType,
      upgradeFromDialogId: this.#movesFrom(connection, upgradeFromDialogId),
    });
    this.service.after(CALLER_EXPECTED_MS, () => {
      if (this.#calls.get(dialogId) === call && !this.rooms.has(dialogId)) this.#end(dialogId);
    });
    this.service.after(SERVICE_RING_TIMEOUT_MS, () => {
      const late = called.filter((id) => call.ringing.has(id));
      if (this.#calls.get(dialogId) === call) this.#expire(dialogId, call, late, fromUserId);
    });
  }

  accept(connection: Connection, { dialogId, callId }: Named): void {
    const call = this.#named(dialogId, callId);
    const room = this.rooms.get(dialogId);
    if (!call || !room || !this.sessionOf(connection, dialogId)) return;
    const userId = connection.user.id;
    call.ringing.delete(userId);
    const answer = { dialogId, callId: call.id };
    const others = room.userIds.filter((id) => id !== userId);
    this.#pass("accept", answer, [call.callerId, ...others]);
    // The user's other clients stop ringing. In a group an answer wouldn't make them; an end without
    // a session is for those alone who aren't in the call.
    const isGroup = dialogs(this.service).get(dialogId)?.isGroup;
    const [event, more] = isGroup ? ["end", { reason: "answered" }] : ["accept", {}];
    const name = `dm:${dialogId}:voice.${event}`;
    this.service.gateway.toUser(userId, name, { ...answer, ...more });
  }

  reject(connection: Connection, { dialogId, callId, reason }: Named & { reason: string }): void {
    const call = this.#named(dialogId, callId);
    const userId = connection.user.id;
    if (!call) return;
    if (reason === "ring_expired") {
      const isCalling = call.callerId === userId || this.sessionOf(connection, dialogId);
      if (isCalling) this.#expire(dialogId, call, [...call.ringing], userId);
      return;
    }
    if (!call.ringing.delete(userId)) return;
    // Never to those who still ring: it would end their ringing too.
    const told = [userId, call.callerId, ...(this.rooms.get(dialogId)?.userIds ?? [])];
    this.#pass("reject", { dialogId, callId: call.id, reason, fromUserId: userId }, told);
  }

  /** The sender could not place or answer the call. */
  fail(connection: Connection, { dialogId, callId }: Named): void {
    const call = this.#named(dialogId, callId);
    const room = this.rooms.get(dialogId);
    const { id: userId } = connection.user;
    const isCallerAway = call?.callerId === userId && !room?.has(userId);
    // Whoever has answered a caller that never came in would sit there alone.
    if (room && (isCallerAway || this.sessionOf(connection, dialogId))) this.leave(room, userId);
    else if (isCallerAway) this.#end(dialogId);
  }

  /** What is said about an earlier call doesn't concern this one. */
  #named(dialogId: Id, callId: string | null | undefined): Call | undefined {
    const call = this.#calls.get(dialogId);
    return !callId || call?.id === callId ? call : undefined;
  }

  /** A running call keeps its id, whatever others want to call it. */
  #open(dialogId: Id, id: string, callerId: Id): Call {
    const running = this.#calls.get(dialogId);
    if (running) return running;
    const call = { id, callerId, ringing: new Set<Id>(), stopWaiting: () => {} };
    this.#calls.set(dialogId, call);
    return call;
  }

  #end(dialogId: Id): void {
    const call = this.#calls.get(dialogId);
    const room = this.rooms.get(dialogId);
    if (!call) return;
    call.stopWaiting();
    const ended = { dialogId, callId: call.id, reason: "ended" };
    this.#pass("end", ended, [...call.ringing, ...(room?.userIds ?? [])]);
    this.#calls.delete(dialogId);
    for (const userId of room?.userIds ?? []) room!.leave(userId, true);
  }

  #expire(dialogId: Id, call: Call, late: Id[], fromUserId: Id): void {
    for (const id of late) call.ringing.delete(id);
    const expired = { dialogId, callId: call.id, reason: "ring_expired", fromUserId };
    this.#pass("reject", expired, late);
  }

  /** To the place where each user speaks and to all his other clients, which may be ringing. */
  #pass(event: "accept" | "reject" | "end", payload: object, userIds: Id[]): void {
    const { dialogId } = payload as { dialogId: Id };
    for (const userId of new Set(userIds)) {
      const session = this.rooms.get(dialogId)?.sessionOf(userId);
      // An end is meant for one stay in the call, not for a later one.
      const told = event === "end" ? { ...payload, voiceSessionId: session?.id } : payload;
      session?.connection.socket.emit(`dm.voice.${event}`, told);
      this.service.gateway.toUser(userId, `dm:${dialogId}:voice.${event}`, told);
    }
  }

  #expel(dialogId: Id, userId: Id): void {
    const call = this.#calls.get(dialogId);
    if (call?.ringing.delete(userId)) {
      this.#pass("end", { dialogId, callId: call.id, reason: "removed" }, [userId]);
    }
    const room = this.rooms.get(dialogId);
    const session = room?.sessionOf(userId);
    if (session) this.dismiss(room!, session, "removed");
    if (room?.has(userId)) this.leave(room, userId);
  }

  /** Ends what one of the two has with the other, ringing or talking; in groups both may stay. */
  #part(one: Id, other: Id): void {
    for (const dialogId of this.#calls.keys()) {
      const dialog = dialogs(this.service).get(dialogId);
      const people = dialog && !dialog.isGroup ? participantIds(dialog) : [];
      if (people.includes(one) && people.includes(other)) this.#end(dialogId);
    }
  }

  #isUnwanted(dialog: DialogRow, userId: Id): boolean {
    if (dialog.isGroup) return false;
    return participantIds(dialog).some((id) => isBlockedBy(this.service, id, userId));
  }

  /** Clients in the named call follow without ringing, so it has to be one that the caller has a part in. */
  #movesFrom({ user }: Connection, dialogId: Id | null | undefined): Id | undefined {
    const dialog = dialogId ? dialogs(this.service).get(dialogId) : undefined;
    const isOwn = dialog && !dialog.isGroup && participantIds(dialog).includes(user.id);
    return isOwn ? dialog.id : undefined;
  }
}
