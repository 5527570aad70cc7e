const lastWords = new Set<() => void>();

/** Lets somebody speak while the gateway still hears this client: it goes with the page and with the sign-in. */
export function beforeLeaving(speak: () => void): () => void {
  lastWords.add(speak);
  // Before any view can keep the event to itself.
  window.addEventListener("pagehide", speak, true);
  return () => {
    lastWords.delete(speak);
    window.removeEventListener("pagehide", speak, true);
  };
}

export function sayLastWords(): void {
  for (const speak of lastWords) speak();
}
