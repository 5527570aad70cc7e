import { listenTo } from "./listenTo";
import { socket } from "./socket";

/** What failed without a line or a service is tried again with the next one. The result ends the waiting. */
export function onNextLine(retry: () => void): () => void {
  const endListening = listenTo(socket, { connect: retry });
  window.addEventListener("online", retry);
  return () => {
    endListening();
    window.removeEventListener("online", retry);
  };
}
