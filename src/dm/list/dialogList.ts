import type { AttemptState } from "../../core/api/attempt";
import type { Dialog, Id, Time } from "../../core/records";

/**
 * The user's dialogs, for all views of the direct messages. Every dialog has one record here, the open one
 * too, however far down it stands; the service's events keep it current. The room of each is held.
 */
export interface DialogList {
  /** Those read so far, from the latest message down. */
  dialogs: readonly Dialog[];
  /** Whether the first page has come, and how the reading stands. */
  isLoaded: boolean;
  loading: boolean;
  error: string | null;
  /** How the reading of the pages after it stands. */
  more: AttemptState;
  /** How the reading of the open dialog stands, as long as it has no record. */
  opening: AttemptState;
  /** The dialog that the address names. */
  openId: Id | null;
  dialogOf: (dialogId: Id | null) => Dialog | null;
  /** Sees to it that the dialog of this address has a record; null on pages without a dialog. */
  open: (dialogId: Id | null) => void;
  /** Reads the list and the open dialog anew. */
  reload: () => void;
  /** Reads one record anew. */
  renew: (dialogId: Id) => void;
  /** A record that the service has answered a change with. */
  put: (dialog: Dialog) => void;
  /** The dialog has gone, or the user from it. */
  drop: (dialogId: Id) => void;
  /** Its dialog leads; one that is not listed yet is read by itself. */
  noteMessage: (dialogId: Id, at: Time | null | undefined) => void;
  /** Follows the gateway until the result is called. */
  start: () => () => void;
}
