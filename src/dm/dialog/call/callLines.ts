/*
 * Keeps the lines about calls and members for one followed dialog. follow reads the stored log,
 * then takes in member events from the gateway and calls from the call log; both end in note,
 * which stores the entry, merges it into entries and redraws through show. Member events also
 * change the dialog's record in the shared list. The function that follow returns must be called
 * before another dialog is followed, since every following writes to the same lines.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import {
  callLogTimeOf,
  getCallLogId,
  onCallLog,
  readCallLog,
  storeCallLog,
  withCallLogEntry,
} from "../../../core/dialogs/callLog";
import type { CallLogEntry } from "../../../core/dialogs/callLog";
import type { EventSource } from "../../../core/gateway/listenTo";
import { listenTo } from "../../../core/gateway/listenTo";
import { toId } from "../../../core/recordFields";
import type { AuthUser, Dialog, Id } from "../../../core/records";
import type { TimelineLine } from "../../../messages/chatKind";
import type { DialogList } from "../../list/dialogList";
import { activityUserName, callLineText } from "./callLineText";
import { withNewcomers, without } from "./membersAfter";
import type { MembersEvent } from "./membersAfter";

/** Calls of the open dialog, and people who joined or left it, as lines between its messages. */
interface CallLines {
  lines: readonly TimelineLine[];
  /** Follows one dialog until the result is called. */
  follow: (dialogId: Id) => () => void;
}

interface Dependencies {
  gateway: EventSource;
  session: { getState(): { user: AuthUser | null } };
  dialogs: {
    getState(): Pick<DialogList, "dialogOf" | "put">;
    subscribe(listener: () => void): () => void;
  };
}

export function createCallLines({ gateway, session, dialogs }: Dependencies): StoreApi<CallLines> {
  return createStore<CallLines>((set) => ({
    lines: [],
    follow(dialogId) {
      const record = (): Dialog | null => dialogs.getState().dialogOf(dialogId);
      const ownerId = toId(session.getState().user?.id);
      let entries: readonly CallLogEntry[] = readCallLog(dialogId, ownerId);
      // The record that the present lines were drawn with, kept to tell whether a later change of
      // the list touches their names.
      let shownWith = record();

      function show(): void {
        shownWith = record();
        // An entry without words yields an empty array, which flatMap drops.
        set({ lines: entries.flatMap((entry) => lineOf(entry, shownWith) ?? []) });
      }

      function note(entry: CallLogEntry): void {
        storeCallLog(entry);
        // Where nothing can be stored, the line stands at least as long as the page.
        entries = withCallLogEntry(entries, entry);
        show();
      }

      /** The names are those from before the change: who has left is no participant any more. */
      function onMembers(
        type: CallLogEntry["type"],
        event: MembersEvent,
        change: (dialog: Dialog) => Dialog,
      ): void {
        // The record must be taken before put below: afterwards someone who left can't be found in
        // it, and his name would be lost if the event doesn't carry it.
        const before = record();
        const after = before && change(before);
        // change gives back the same object when nobody was added or removed, so a repeated event
        // doesn't write to the list.
        if (after && after !== before) dialogs.getState().put(after);
        // The resolved names follow the spread and replace those of the event. When Вера (3) is
        // removed, her name is saved here, and a later drawing without her in the group still
        // finds it.
        note({
          ...event,
          type,
          dialogId,
          ownerId,
          actorUserName: activityUserName(event.actorUserId, before, event.actorUserName),
          userName: activityUserName(event.userId, before, event.userName),
        });
      }

      const endListening = listenTo(gateway, {
        [`dm:${dialogId}:participant.added`](event?: MembersEvent) {
          if (event)
            onMembers("participant-added", event, (dialog) => withNewcomers(dialog, event));
        },
        [`dm:${dialogId}:participant.left`](event?: MembersEvent) {
          if (event) onMembers("participant-left", event, (dialog) => without(dialog, event));
        },
        [`dm:${dialogId}:clear`]() {
          entries = [];
          show();
        },
      });
      const endHearing = onCallLog((entry) => {
        // The log announces calls of other dialogs too. Ids are normalised by toId before the
        // comparison with the followed one.
        if (toId(entry.dialogId) === dialogId) note(entry);
      });
      const endNaming = dialogs.subscribe(() => {
        // The subscription fires on any change of the list. Lines are drawn again only if this
        // dialog's participants are another array than last time, and not at all when there are no
        // entries.
        if (entries.length > 0 && record()?.participants !== shownWith?.participants) show();
      });
      show();
      // Listeners end before the lines are emptied, so nothing can draw the old dialog again.
      return () => {
        endListening();
        endHearing();
        endNaming();
        set({ lines: [] });
      };
    },
  }));
}

function lineOf(entry: CallLogEntry, dialog: Dialog | null): TimelineLine | null {
  const content = callLineText(entry, dialog);
  if (!content) return null;
  // An entry without a time is placed at the present moment, because a line needs a createdAt to
  // stand among messages.
  const createdAt = new Date(callLogTimeOf(entry) ?? Date.now()).toISOString();
  return { id: getCallLogId(entry), system: true, createdAt, content };
}
