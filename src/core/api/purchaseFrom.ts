import type { AxiosRequestConfig } from "axios";

type State = string | number | boolean | null | undefined;

/**
 * A purchase is known by what it starts from. Pressed again from there, since the page was reloaded or still offers it,
 * it is the same one and is paid once. That state must never come back, or a later purchase would be taken for this one.
 */
export const purchaseFrom = (...states: readonly State[]): AxiosRequestConfig => ({
  params: { requestKey: states.join(" ") },
});
