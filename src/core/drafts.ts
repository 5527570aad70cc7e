import type { StoreApi } from "zustand/vanilla";
import { androidShell } from "./androidShell";
import { desktopShell } from "./desktopShell";
import type { Id } from "./records";
import { removeStored, storedRecord } from "./storedPreference";
import type { StoredPreference } from "./storedPreference";

/**
 * What somebody writes and has not sent yet is his: it waits in the browser tab for him alone, through another
 * page, a reload and the end of his session, until he sends it, empties it or signs out himself. A shell has no
 * tabs that outlive it: there it waits through a restart of the program as well. Passwords are
 * never kept, nor is what was chosen: a switch or a list's entry ends with the window that shows it, since nobody
 * reads them again before he sends the rest.
 */
const keyOf = ({ userId, name }: DraftName): string => `draft:${userId ?? ""}:${name}`;
const storageHere = (): "local" | "session" =>
  desktopShell() || androidShell() ? "local" : "session";

/** Whose it is, and what it is about: "newTicket", or "edit:71" where there may be many. */
interface DraftName {
  /** Null before the sign-in. */
  userId: Id | null;
  name: string;
}

/** For what isn't simply the fields of a form. `parse` gets null where nothing waits, and must accept anything. */
export function storedDraft<T>(
  name: DraftName,
  parse: (stored: unknown) => T,
): StoredPreference<T> {
  return storedRecord({ key: keyOf(name), parse, storage: storageHere() });
}

/** Fields that hold any text, and not one of a few. */
type WrittenField<State> = {
  [Name in keyof State]: string extends State[Name] ? Name : never;
}[keyof State] &
  string;

/**
 * Makes fields of a form's store a draft. They are filled at once with what waits, and kept whenever they
 * change; a form that is as it was at first leaves nothing behind.
 *
 *     const store = createStore(() => ({ subject: "", message: "", busy: false, error: null }));
 *     keepDraft(store, { userId, name: "newTicket", fields: ["subject", "message"] });
 */
export function keepDraft<State extends object>(
  store: StoreApi<State>,
  { fields, ...name }: DraftName & { fields: readonly WrittenField<State>[] },
): void {
  const untouched = store.getState();
  const sample = Object.fromEntries(fields.map((field) => [field, untouched[field]]));
  const draft = storedDraft(name, (stored) => fieldsLike(sample, stored) as Partial<State>);
  store.setState(draft.read());
  store.subscribe((state, before) => {
    if (fields.every((field) => state[field] === before[field])) return;
    const written = fields.filter((field) => state[field] !== untouched[field]);
    if (written.length === 0) draft.remove();
    else draft.write(Object.fromEntries(written.map((field) => [field, state[field]])) as never);
  });
}

/** What a stored record has of the sample's fields; it may come from another version of the client. */
function fieldsLike<Fields extends object>(sample: Fields, stored: unknown): Partial<Fields> {
  const known = Object.entries(stored ?? {}).filter(
    ([field, value]) => typeof value === typeof sample[field as keyof Fields],
  );
  return Object.fromEntries(known) as Partial<Fields>;
}

/** With "Выйти" they go; what others have written here waits for them. */
export function forgetDrafts(userId: Id): void {
  removeStored(storageHere(), keyOf({ userId, name: "" }));
}
