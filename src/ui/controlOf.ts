/** Whatever a press may mean: a window, too, since one beside it closes it. */
export const CONTROLS =
  "button, a, input, textarea, select, label, summary, dialog, [role], [tabindex='0'], [contenteditable]";

/** The control that a press there means; null for text and the like. */
export function controlOf(pressed: EventTarget | null): Element | null {
  const control = pressed instanceof Element ? pressed.closest(CONTROLS) : null;
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control;
}
