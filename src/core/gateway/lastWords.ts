/**
 * Firefox cuts a page's connections as soon as it sets out for another address, long before it hides the page.
 * Elsewhere a page that has only been asked to go may well stay, and the connection with it.
 */
const lastMoments = (): string[] =>
  navigator.userAgent.includes("Firefox/") ? ["beforeunload", "pagehide"] : ["pagehide"];

/** Lets somebody speak while the gateway still hears this page. */
export function beforeLeaving(speak: () => void): () => void {
  const moments = lastMoments();
  // Before any view can keep the event to itself.
  for (const moment of moments) window.addEventListener(moment, speak, true);
  return () => {
    for (const moment of moments) window.removeEventListener(moment, speak, true);
  };
}
