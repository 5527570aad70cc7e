import { createHash, randomBytes } from "node:crypto";

/** What a cookie or a link carries; the service keeps its hash alone. */
export function newToken(): string {
  return randomBytes(32).toString("hex");
}

export function hashOf(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}
