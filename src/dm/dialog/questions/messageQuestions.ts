import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Message } from "../../../core/records";

/** What the menu of a message asks in a window of its own. */
export interface MessageQuestions {
  question: { readonly about: "deletion" | "report"; readonly message: Message } | null;
  ask: (question: MessageQuestions["question"]) => void;
}

export function createMessageQuestions(): StoreApi<MessageQuestions> {
  return createStore<MessageQuestions>((set) => ({
    question: null,
    ask: (question) => set({ question }),
  }));
}
