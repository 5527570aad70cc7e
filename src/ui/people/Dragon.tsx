/** The beast of the effect "midnightOrbit", a silhouette in the text's colour. */
export function Dragon({ className }: { className: string }) {
  return (
    <svg viewBox="0 0 120 60" className={className} fill="currentColor" aria-hidden>
      <path d="M3 33C6 30 9 28 13 27l-2-5 6 3 1-6 4 6c6 1 10 5 14 8-2-9 0-19 8-29 1 5 3 8 6 10 3-5 8-9 16-12-1 5 0 9 3 12 6-4 14-6 23-5-4 3-6 7-5 11-7-1-12 1-16 6-3 4-4 8-1 11 6 5 16 5 23 0 5-4 10-9 18-10l-3-5 10 5-7 8v-4c-6 2-9 7-14 12-9 9-23 10-33 5-4-2-7-2-11 0l3 6-5-2-1 5-3-6c-3 0-6 0-9-1l1 6-5-4-2 4-1-8c-4-3-7-6-9-9-4 1-8 1-12-1l4-2H8Z" />
    </svg>
  );
}
