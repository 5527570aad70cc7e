import { resolveSocketBaseUrl } from "../api/baseAddresses";
import { getCookie } from "../api/cookies";
import { createDevLogger } from "../log/devLog";
import { newConnection, RETRY_MAX_MS, RETRY_MIN_MS } from "./newConnection";
import { RefreshError, forgetRefresh, refreshAuth, reportUnauthorized } from "./refreshAuth";

const SOCKET_ADDRESS = resolveSocketBaseUrl();

/** Whoever starts hears nobody and is told of nothing until the gateway stands. */
const REFRESH_PATIENCE_MS = 5000;

const socketLogger = createDevLogger("GatewaySocket");

/** The one connection to the service's event gateway. Other modules add listeners and emit on it. */
export const socket = newConnection(SOCKET_ADDRESS, {
  // Asked at each attempt, because the token changes with every refresh.
  auth: (send) => {
    const csrf = getCookie("csrf_token");
    send(csrf ? { csrf } : {});
  },
});

let socketConnectStartedAt = 0;
/** Lets an attempt to connect notice that `disconnectSocket` was called while it waited for the refresh. */
let disconnects = 0;
let retryTimer: ReturnType<typeof setTimeout> | undefined;
let retries = 0;

/** Renews the session and starts the connection, unless it is up or coming up. */
export function connectSocket(): void {
  if (socket.active) {
    return;
  }
  clearTimeout(retryTimer);
  socketConnectStartedAt = performance.now();
  socketLogger.event("CONNECT", `${SOCKET_ADDRESS}, transports: websocket`);
  void connectAfterRefresh();
}

/** Ends the connection or the attempt under way, until the next `connectSocket`. */
export function disconnectSocket(): void {
  disconnects += 1;
  clearTimeout(retryTimer);
  forgetRefresh();
  // With the library's own farewell the service would drop whatever of the last words it has not looked at yet.
  if (socket.connected) socket.io.engine.close();
  socket.disconnect();
  // What waits for a connection must not be sent in the name of the next user.
  socket.sendBuffer = [];
}

async function connectAfterRefresh(): Promise<void> {
  const before = disconnects;
  try {
    const patience = new Promise((goOn) => setTimeout(goOn, REFRESH_PATIENCE_MS));
    await Promise.race([refreshAuth(), patience]);
  } catch (error) {
    // Only a 401 means that the session is lost. After other failures the service decides at the handshake.
    if (error instanceof RefreshError && error.status === 401) return;
  }
  if (disconnects === before && !socket.active) socket.connect();
}

/**
 * The Socket.IO client reconnects by itself after a lost transport, but gives up when the service
 * refuses the handshake or closes the connection. Then the same is done here.
 */
function retryWhenGivenUp(): void {
  if (!socket.active) {
    clearTimeout(retryTimer);
    retryTimer = setTimeout(connectSocket, Math.min(RETRY_MIN_MS * 2 ** retries, RETRY_MAX_MS));
    retries += 1;
  }
}

socket.on("connect_error", (error: Error) => {
  if (error.message === "Unauthorized") {
    reportUnauthorized();
  } else {
    retryWhenGivenUp();
  }
});
socket.on("connect_error", (error: Error) => {
  socketLogger.error(`[CONNECT_ERROR] ${error.message || String(error)}`);
});
socket.on("auth.refreshRequired", () => {
  socketLogger.event("REQUESTED", "Socket requested auth refresh.");
  refreshAuth().catch(() => {
    // The unauthorized handler has been called for a lost session, and other failures are logged.
  });
});
socket.on("error", (payload: unknown) => {
  socketLogger.error("[ERROR] Socket error.", payload);
});
socket.on("connect", () => {
  retries = 0;
  const elapsed = socketConnectStartedAt
    ? ` in ${Math.round(performance.now() - socketConnectStartedAt)} ms`
    : "";
  socketLogger.event("CONNECTED", `${SOCKET_ADDRESS}${elapsed}`, { socketId: socket.id });
});
socket.on("disconnect", (reason: string) => {
  socketLogger.warn(`[DISCONNECTED] ${reason}`);
  if (reason === "io server disconnect") {
    retryWhenGivenUp();
  }
});
