/** What a form says after a refused attempt, and the field where one would type next. */
export interface FormError {
  text: string;
  /** Name of the field that it concerns; without one it concerns the attempt as a whole. */
  field?: string;
}
