import type { Id } from "../../core/records";
import type { SessionEvent } from "../../voice/session/roomKind";
import type { CallSession } from "../callSession";
import type { CallBase } from "./callBase";

/** The call's way to the service: its voice room, and what is said about the call itself. */
export interface CallLine {
  /** Until the calls end. */
  readonly start: () => void;
  /** Loads what sound needs; it stays for all calls. */
  readonly open: () => Promise<CallSession>;
  /** True when the user is in the room, false when the call is over meanwhile. Fails with the reason. */
  readonly join: (dialogId: Id) => Promise<boolean>;
  /** Makes the dialog's members ring. */
  readonly invite: (invitation: Readonly<Record<string, unknown>>) => void;
  /** Tells that the user has answered: now, or as soon as he is in the room. */
  readonly answer: () => void;
  /** Says something about the call where it is served now. */
  readonly tell: (event: "accept" | "reject" | "end", more?: Record<string, unknown>) => void;
  /** Everything is given back at once. After a move the next call sends what this one did. */
  readonly leave: (isMove: boolean) => void;
}

export function callLine(call: CallBase): CallLine {
  const { store, session, dependencies } = call;
  const { gateway } = dependencies;
  let loading: Promise<CallSession> | null = null;

  async function load(): Promise<CallSession> {
    try {
      const openSession = await dependencies.loadSession();
      const opened = openSession(call);
      session.setState(opened, true);
      call.onClose(() => {
        loading = null;
        session.setState(null, true);
        opened.room.close();
      });
      return opened;
    } catch (error) {
      loading = null;
      throw error;
    }
  }

  const open = (): Promise<CallSession> => (loading ??= load());

  function tell(event: string, more: Record<string, unknown> = {}): void {
    const { dialogId, callId } = store.getState().callState;
    const { room } = session.getState() ?? {};
    const voiceSessionId = room?.session.voiceSessionId;
    const payload = {
      dialogId,
      ...(callId && { callId }),
      ...(event === "end" && voiceSessionId && { voiceSessionId }),
      ...more,
    };
    // Before the room there is only the gateway, which keeps what is said until there is a connection.
    if (voiceSessionId) room!.signalling.emitVoiceEvent(event, payload);
    else gateway.emit(`dm.voice.${event}`, payload);
  }

  function answer(): void {
    const isIn = Boolean(session.getState()?.room.session.voiceSessionId);
    call.current().isAnswerDue = !isIn;
    if (isIn) tell("accept");
  }

  function onSessionEvent({ type }: SessionEvent): void {
    const current = call.current();
    if (type === "ready") current.hasStood = true;
    if (type !== "joined") return;
    if (current.isAnswerDue) answer();
    // The service may have given the caller up. Whoever still rings doesn't hear it.
    const isBack = current.hasJoined && store.getState().callState.status === "outgoing";
    if (isBack) gateway.emit("dm.voice.invite", current.invitation);
    current.hasJoined = true;
  }

  return {
    start: () => call.onClose(call.onSessionEvent(onSessionEvent)),
    open,
    async join(dialogId) {
      const { room } = await open();
      const isMine = call.holdCall();
      return new Promise((resolve, reject) => {
        const ends = [
          call.onSessionEvent((event) => {
            if (event.type === "ready") settle(() => resolve(isMine()));
            else if (event.type === "failed") settle(() => reject(event.error));
          }),
          store.subscribe(() => {
            if (!isMine()) settle(() => resolve(false));
          }),
        ];
        function settle(how: () => void): void {
          for (const end of ends) end();
          how();
        }
        room.changeRoom(dialogId);
        void room.startVoice();
      });
    },
    invite(invitation) {
      call.current().invitation = invitation;
      gateway.emit("dm.voice.invite", invitation);
    },
    answer,
    tell,
    leave: (isMove) => session.getState()?.room.changeRoom(null, { preserveWishes: isMove }),
  };
}
