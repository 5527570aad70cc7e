import { createStore } from "zustand/vanilla";
import { toId } from "../recordFields";
import type { Id } from "../records";

/**
 * How a call and the page of its dialog work together. The page keeps an empty element with this id; the
 * call draws itself into it as long as the page is open, and asks of the page what follows.
 */
export const DM_CALL_HOST_ID = "dm-call-inline-host";

export const callHost = createStore<{ element: HTMLElement | null }>(() => ({ element: null }));

/** As the `ref` of that element. */
export function offerCallHost(element: HTMLElement | null): () => void {
  callHost.setState({ element });
  return () => callHost.setState({ element: null });
}

/** Hides the messages to give the call their room, or shows them again: `{ hidden }`. */
export const DM_CALL_CHAT_VISIBILITY_EVENT = "dm-call-chat-visibility";
/** Opens the page's choice of people: `{ dialogId }`, without an id for whatever dialog is open. */
export const DM_CALL_ADD_PARTICIPANTS_EVENT = "dm-call-add-participants";

export function showCallChat(isShown: boolean): void {
  raise(DM_CALL_CHAT_VISIBILITY_EVENT, { hidden: !isShown });
}

export function askForCallParticipants(dialogId: Id | null): void {
  raise(DM_CALL_ADD_PARTICIPANTS_EVENT, { dialogId });
}

function raise(name: string, detail: object): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

interface PageActions {
  setChatHidden: (isHidden: boolean) => void;
  addParticipants: () => void;
}

/** For the page of a dialog, until the result is called. */
export function followCallRequests(dialogId: Id | null, actions: PageActions): () => void {
  const onVisibility = (event: Event): void => {
    const { detail } = event as CustomEvent<{ hidden?: boolean } | null>;
    actions.setChatHidden(Boolean(detail?.hidden));
  };
  const onParticipants = (event: Event): void => {
    const { detail } = event as CustomEvent<{ dialogId?: Id | null } | null>;
    if ((toId(detail?.dialogId) ?? dialogId) === dialogId) actions.addParticipants();
  };
  window.addEventListener(DM_CALL_CHAT_VISIBILITY_EVENT, onVisibility);
  window.addEventListener(DM_CALL_ADD_PARTICIPANTS_EVENT, onParticipants);
  return () => {
    window.removeEventListener(DM_CALL_CHAT_VISIBILITY_EVENT, onVisibility);
    window.removeEventListener(DM_CALL_ADD_PARTICIPANTS_EVENT, onParticipants);
  };
}
