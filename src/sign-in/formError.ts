/** What a form says after a refused attempt. */
export interface FormError {
  text: string;
  /** Name of the field that is meant, where one types next; without one the attempt as a whole is. */
  field?: string;
}

/** The element that shows it: there is one form on a page. */
export const FORM_ERROR_ID = "auth-form-error";
