import { vi } from "vitest";
import { aGateway } from "../aGateway.testing";

// For tests with `vi.mock(".../gateway/socket")`: a gateway that never connects by itself.
export const socket = aGateway().gateway;
export const connectSocket = vi.fn<() => void>();
export const disconnectSocket = vi.fn<() => void>();
