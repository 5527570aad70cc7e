import type { Id } from "../../core/records";
import type { SessionEvent } from "../../voice/session/roomKind";
import type { CallSession } from "../callSession";
import type { CallBase } from "./callBase";

/** The call's way to the service: its voice room, and what is said about the call itself. */
export interface CallLine {
  /** Until the calls end. */
  readonly start: () => void;
  /** Loads the part of the client that carries sound and pictures. It stays for all calls. */
  readonly open: () => Promise<CallSession>;
  /** True when the user is in the room, false when the call is over meanwhile. Fails with the reason. */
  readonly join: (dialogId: Id) => Promise<boolean>;
  /** Makes the dialog's members ring. */
  readonly invite: (invitation: Readonly<Record<string, unknown>>) => void;
  /** Tells that the user has answered: now, or as soon as he is in the room. */
  readonly answer: () => void;
  /** The user does not come, and the same call rings here no more. */
  readonly decline: () => void;
  /** Says something about the call, over the connection that serves it now. */
  readonly tell: (event: "accept" | "reject" | "end", more?: Record<string, unknown>) => void;
  /** Leaves the voice room. After a move the microphone, camera or screen goes on in the next call. */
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
    // Outside the voice room the gateway has to do. It holds back what is said until it is connected.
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
    // While the caller's line was away, the service may have ended the ringing, so he invites the others again.
    // Those for whom it rings on take no notice of the second invitation.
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
    decline() {
      const { callId } = store.getState().callState;
      if (callId) call.declinedCallIds.add(callId);
      tell("reject", { reason: "rejected" });
    },
    tell,
    leave: (isMove) => session.getState()?.room.changeRoom(null, { preserveWishes: isMove }),
  };
}
