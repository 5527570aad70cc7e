/*
 * Hands the three stores of an open call down the tree and gives components hooks to read them.
 * Choices about the view come from those stores, while speaking and muting are read straight from
 * the call's media, since the view does not renew its people for them.
 */
import { createContext, useContext } from "react";
import type { StoreApi } from "zustand";
import { useSlice } from "../../core/useSlice";
import { useDmCallMedia } from "../dmCallContext";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { participantStatus } from "../../voice/stage/participantEntry";
import type { CallView } from "./callView";
import type { FullView } from "./fullView";
import type { PersonCards } from "./personCards";

interface OpenCallView {
  readonly view: StoreApi<CallView>;
  readonly full: StoreApi<FullView>;
  readonly cards: StoreApi<PersonCards>;
}

export const CallViewContext = createContext<OpenCallView | null>(null);

export function useOpenCallView(): OpenCallView {
  const open = useContext(CallViewContext);
  // Without the provider above it a component fails at once, so the hooks below need no check for
  // null.
  if (!open) throw new Error("useCallView must be used within CallView");
  return open;
}

export function useCallView<T>(selector: (view: CallView) => T): T {
  return useSlice(useOpenCallView().view, selector);
}

export function useFullView<T>(selector: (full: FullView) => T): T {
  return useSlice(useOpenCallView().full, selector);
}

/** Whose picture is the large one. */
export function useOnStage(): ParticipantEntry | null {
  // Null when nobody has the stage.
  return useCallView(
    ({ people, stageUserId }) => people.find(({ id }) => id === stageUserId) ?? null,
  );
}

/**
 * Narrowed to one person's yes or no out of the whole set of speakers.
 */
export const useIsSpeaking = ({ id }: ParticipantEntry): boolean =>
  useDmCallMedia(({ speakingIds }) => speakingIds.has(id));

export const usePersonStatus = (person: ParticipantEntry) =>
  useDmCallMedia((media) => participantStatus(person, media));
