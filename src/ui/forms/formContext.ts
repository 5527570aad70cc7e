import { createContext } from "react";

/** Why a form was not accepted: as a whole, or because of the field of that name, where one types next. */
export type FormError = string | { readonly text: string; readonly field: string };

interface FormState {
  readonly busy: boolean;
  readonly error: FormError | null;
  /** Of the element that shows the error: a page holds many forms. */
  readonly errorId: string;
}

/** What the parts of a form need to know of it. */
export const FormContext = createContext<FormState>({ busy: false, error: null, errorId: "" });
