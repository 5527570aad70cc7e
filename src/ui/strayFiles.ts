/** A file dropped beside its field does nothing: browsers would open it in the place of the client. */
export function ignoreStrayFiles(): void {
  for (const moment of ["dragover", "drop"] as const) window.addEventListener(moment, take);
}

/** Taken and left alone: Chromium opens a tab for what the page refuses. */
function take(event: DragEvent): void {
  if (event.dataTransfer?.types.includes("Files")) event.preventDefault();
}
