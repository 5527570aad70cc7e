import type { ReactNode } from "react";

export type Fact = readonly [name: string, value: ReactNode];

/** What is known of something, line by line; what isn't is left out. */
export function Facts({ facts }: { facts: readonly (Fact | "" | null | undefined | false)[] }) {
  return (
    <ul className="admin-facts">
      {facts.map(
        (fact) =>
          fact && (
            <li key={fact[0]}>
              <span className="muted">{fact[0]}:</span> {fact[1]}
            </li>
          ),
      )}
    </ul>
  );
}
