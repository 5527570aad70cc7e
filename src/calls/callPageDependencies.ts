/*
 * Joins the stores given by the provider with the page's own gateway, clock, requests and tones
 * into what a call needs. The session code is imported on demand, and waiting for the gateway has
 * a time limit.
 */
import { resolveSocketBaseUrl } from "../core/api/baseAddresses";
import { getDialogById } from "../core/api/dialogs";
import { getUserProfile } from "../core/api/people";
import { pageClock } from "../core/clock";
import { callHost } from "../core/dialogs/callHost";
import { beforeLeaving } from "../core/gateway/lastWords";
import { listenTo } from "../core/gateway/listenTo";
import { socket } from "../core/gateway/socket";
import { lazyImportWithRecovery } from "../core/lazyImport";
import { toId } from "../core/recordFields";
import type { CallDependencies } from "./lifecycle/callBase";
import { createCallTone } from "./ringing/callTones";

type Stores = Pick<CallDependencies, "session" | "voice" | "callUi" | "rooms" | "tellUser">;

/** What calls on a page have around them. */
export function callPageDependencies(stores: Stores): CallDependencies {
  return {
    ...stores,
    gateway: socket,
    gatewayUrl: resolveSocketBaseUrl(),
    awaitGateway,
    isDialogOpen(dialogId) {
      // "/dm/12" gives 12, and "/dm/12/x" does too, since the pattern is bound to the start alone.
      const openId = toId(/^\/dm\/(\d+)/.exec(window.location.pathname)?.[1]);
      // The address is not enough: the page must also have put up its element for the call.
      return openId === dialogId && callHost.getState().element !== null;
    },
    getDialog: getDialogById,
    getUser: getUserProfile,
    async loadSession() {
      const [{ openCallSession }, { pageDependencies }] = await lazyImportWithRecovery(
        importSession,
        "dm-call",
      );
      return (call) => openCallSession(call, pageDependencies(stores));
    },
    createCallTone,
    onLeaving: beforeLeaving,
    clock: pageClock,
  };
}

/**
 * A function, so nothing is fetched before it is called; both modules then load side by side.
 */
export const importSession = () =>
  Promise.all([import("./session/openCallSession"), import("../voice/session/pageDependencies")]);

const PATIENCE_MS = 10_000;

/** Waits through failed attempts: a line that is away for a moment costs nobody his call. */
async function awaitGateway(): Promise<void> {
  if (socket.connected) return;
  await new Promise<void>((resolve, reject) => {
    // A failed attempt is not listened for, so the wait ends with a connection or after ten
    // seconds.
    const endListening = listenTo(socket, { connect: () => settle(resolve) });
    const endPatience = pageClock.after(PATIENCE_MS, () =>
      settle(() => reject(new Error("The gateway can't be reached"))),
    );
    // Whichever comes first removes both the listener and the timer before it settles the promise.
    function settle(how: () => void): void {
      endListening();
      endPatience();
      how();
    }
  });
}
