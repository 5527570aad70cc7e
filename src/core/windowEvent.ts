/**
 * News for whatever part of the page wants them, told by name on the window. Each is declared once, as the pair of
 * who tells it and who hears of it until the result is called:
 *
 *     export const [tellTalkBegins, onTalkBegins] = windowEvent("voice:talk-begins");
 */
export function windowEvent<Detail = void>(name: string) {
  const tell = (detail: Detail): void =>
    void window.dispatchEvent(new CustomEvent(name, { detail }));
  function on(listener: (detail: Detail) => void): () => void {
    const hear = (event: Event): void => listener((event as CustomEvent<Detail>).detail);
    window.addEventListener(name, hear);
    return () => window.removeEventListener(name, hear);
  }
  return [tell, on] as const;
}
