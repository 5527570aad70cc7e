/*
 * Gathers the endpoints, events and account hooks of dialogs into one object.
 */
import type { Id } from "../../src/core/records";
import type { Api } from "../kernel/api";
import type { Service } from "../kernel/service";
import { attachmentEndpoints } from "./attachments";
import { dialogEndpoints, dialogsOf } from "./dialogs";
import { dmEndpoints } from "./dms";
import { dialogEvents } from "./events";
import { groupEndpoints, removeParticipant } from "./groups";
import { participantIds } from "./rows";

/** Talks of two users and of groups. */
export const dialogSection = {
  endpoints(api: Api): void {
    dialogEndpoints(api);
    groupEndpoints(api);
    dmEndpoints(api);
    attachmentEndpoints(api);
  },
  events: dialogEvents,
  // Ids may repeat: someone who shares several dialogs with the user appears once for each.
  circle: (service: Service, userId: Id): Id[] =>
    dialogsOf(service, userId).flatMap(participantIds),
  /** The other side of a one-to-one dialog keeps it. */
  accountDeleted(service: Service, userId: Id): void {
    for (const dialog of dialogsOf(service, userId)) {
      // As his own actor he counts as having left, not as kicked; a group he owned passes to its
      // next participant.
      if (dialog.isGroup) removeParticipant(service, dialog, userId, userId);
    }
  },
};
