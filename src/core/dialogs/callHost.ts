import { createStore } from "zustand/vanilla";
import type { Id } from "../records";
import { windowEvent } from "../windowEvent";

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

/** Hides the messages to give the call their room, or shows them again. */
export const [tellChatVisibility, onChatVisibility] = windowEvent<{ hidden: boolean }>(
  "dm-call-chat-visibility",
);
/** Opens the page's choice of people; without an id for whatever dialog is open. */
const [askForPeople, onPeopleAsked] = windowEvent<{ dialogId: Id | null }>(
  "dm-call-add-participants",
);

export const showCallChat = (isShown: boolean): void => tellChatVisibility({ hidden: !isShown });
export const askForCallParticipants = (dialogId: Id | null): void => askForPeople({ dialogId });

interface PageActions {
  setChatHidden: (isHidden: boolean) => void;
  addParticipants: () => void;
}

/** For the page of a dialog, until the result is called. */
export function followCallRequests(dialogId: Id | null, actions: PageActions): () => void {
  const ends = [
    onChatVisibility(({ hidden }) => actions.setChatHidden(hidden)),
    onPeopleAsked((asked) => {
      if ((asked.dialogId ?? dialogId) === dialogId) actions.addParticipants();
    }),
  ];
  return () => ends.forEach((end) => end());
}
