import type { Call } from "../kernel/api";

export const MOST_FOUND = 50;

/** Whether a text holds what staff are looking for; all do when the search is empty. */
export function searched({ query }: Pick<Call, "query">): (text: string) => boolean {
  const wanted = (query("query") ?? "").trim().toLowerCase();
  return (text) => text.toLowerCase().includes(wanted);
}
