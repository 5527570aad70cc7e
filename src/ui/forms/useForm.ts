import { useStore } from "zustand";
import type { StoreApi } from "zustand";

/** Names of the state's texts. */
type TextOf<State> = {
  [Name in keyof State]: State[Name] extends string ? Name : never;
}[keyof State] &
  string;

/**
 * A form's state, and what ties a field to one of its texts:
 *
 *     const { form, field } = useForm(store);
 *     <TextField label="Email" type="email" {...field("email")} />
 */
export function useForm<State extends object>(store: StoreApi<State>) {
  const form = useStore(store);
  const field = <Name extends TextOf<State>>(name: Name) => ({
    name,
    value: form[name] as string,
    onText: (text: string) => store.setState({ [name]: text } as unknown as Partial<State>),
  });
  return { form, field };
}
