import type { StoreApi } from "zustand";
import { storedDraft } from "../../core/drafts";
import { listOf, toId } from "../../core/recordFields";
import type { Id } from "../../core/records";

type Cards = ReadonlyMap<Id, object>;
type NameOfCards<State> = {
  [Name in keyof State]: State[Name] extends Cards ? Name : never;
}[keyof State] &
  string;

interface Kept<State> {
  userId: Id | null;
  /** Where the store holds what was typed, by the id of each card. */
  cards: NameOfCards<State>;
  /** Of a card, what is kept. */
  texts: readonly string[];
}

/** Makes drafts of what staff write on the cards of a tab. */
export function keepCardTexts<State extends object>(
  store: StoreApi<State>,
  { userId, cards, texts }: Kept<State>,
): void {
  const textsOn = (card: object | null): [string, unknown][] =>
    Object.entries(card ?? {}).filter(
      ([name, text]) => texts.includes(name) && typeof text === "string",
    );
  const draft = storedDraft({ userId, name: `admin.${cards}` }, (stored) =>
    listOf(stored as [Id, object][] | null).map(
      ([id, card]) => [toId(id) ?? 0, Object.fromEntries(textsOn(card))] as const,
    ),
  );
  store.setState({ [cards]: new Map(draft.read()) } as Partial<State>);
  store.subscribe((state, before) => {
    if (state[cards] === before[cards]) return;
    const written = [...(state[cards] as Cards)].flatMap(([id, card]) => {
      const own = textsOn(card);
      return own.length > 0 ? [[id, Object.fromEntries(own)] as const] : [];
    });
    if (written.length > 0) draft.write(written);
    else draft.remove();
  });
}
