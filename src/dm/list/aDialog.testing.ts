import type { Dialog, Id } from "../../core/records";

/** For tests: a dialog of user 7 with user 100 + id, whose last message came so many minutes past noon. */
export function aDialog(id: Id, minute: number, fields: Partial<Dialog> = {}): Dialog {
  return {
    id,
    isGroup: false,
    participants: [
      { id: 7, username: "Ира" },
      { id: 100 + id, username: `Друг ${id}` },
    ],
    preference: { pinnedAt: null, muted: false },
    lastMessageAt: `2026-05-01T12:${String(minute).padStart(2, "0")}:00.000Z`,
    ...fields,
  };
}
