import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { FormError } from "./formError";

/** Names of the state's texts. */
type TextOf<State> = {
  [Name in keyof State]: State[Name] extends string ? Name : never;
}[keyof State] &
  string;

/**
 * A form's state, and what ties an input to one of its texts:
 *
 *     const { form, field } = useForm(store);
 *     <AuthField label="Email" type="email" {...field("email")} />
 */
export function useForm<State extends { error: FormError | null }>(store: StoreApi<State>) {
  const form = useStore(store);
  const field = <Name extends TextOf<State>>(name: Name) => ({
    name,
    value: form[name] as string,
    error: form.error,
    onText: (text: string) => store.setState({ [name]: text } as unknown as Partial<State>),
  });
  return { form, field };
}
