import type { SessionEvent } from "../../voice/session/roomKind";
import type { RoomError } from "../../voice/session/roomState";
import { nextConnectionStage } from "../connectionStage";
import type { CallBase } from "./callBase";
import { tellElsewhere } from "./tellOfCall";

const SHOWN_MS = 5000;

/** Tells the user how his session fares: its stages, its troubles, and what it does about them. */
export function followSessionNews(call: CallBase): void {
  const { store, media, dependencies } = call;
  const transports = { send: "new", recv: "new" };

  function onEvent(event: SessionEvent): void {
    if (event.type === "joined") Object.assign(transports, { send: "new", recv: "new" });
    if (event.type === "transport") transports[event.direction] = event.state;
    const { callState, connectionStage } = store.getState();
    const facts = { ...transports, status: callState.status };
    store.setState({ connectionStage: nextConnectionStage(connectionStage, event, facts) });
  }

  const errorOf = (about: RoomError["about"]): RoomError | undefined =>
    media.getState().errors.find((error) => error.about === about);
  const textOf = (about: RoomError["about"]): string | null => errorOf(about)?.text ?? null;

  call.onClose(call.onSessionEvent(onEvent));

  call.follow(
    () => [textOf("microphone"), media.getState().microphoneOn],
    (text, microphoneOn) => store.setState({ micError: microphoneOn ? null : text }),
  );
  call.follow(
    // By the record and not by its text: after another press the same failure is told again.
    () => [errorOf("microphone")],
    (error) => {
      if (!error) return;
      // There is one, but not the one that he chose, not as he set it, or turned down to nothing.
      if (media.getState().microphoneOn) store.setState({ callWarning: error.text });
      tellElsewhere(call, error.text);
    },
  );
  call.follow(
    () => [textOf("picture")],
    (text) => {
      const { cameraOn, screenOn } = media.getState();
      if (text) store.setState(cameraOn || screenOn ? { callWarning: text } : { callError: text });
    },
  );
  call.follow(
    () => [textOf("server")],
    (text) => {
      if (text && store.getState().callState.status === "connected") {
        store.setState({ callWarning: text });
      }
    },
  );

  for (const field of ["callError", "callWarning"] as const) {
    call.follow(
      () => [store.getState()[field]],
      (text) =>
        text
          ? dependencies.clock.after(SHOWN_MS, () => store.setState({ [field]: null }))
          : undefined,
    );
  }
}
