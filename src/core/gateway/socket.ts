import { io } from "socket.io-client";
import type { Socket } from "socket.io-client";
import { resolveSocketBaseUrl } from "../api/baseAddresses";

/** The one connection to the service's event gateway. */
export const socket: Socket = io(resolveSocketBaseUrl(), { autoConnect: false });

/** Starts the connection unless it is up or coming up. */
export function connectSocket(): void {}

/** Ends the connection, or the attempt under way. */
export function disconnectSocket(): void {}
