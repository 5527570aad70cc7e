/** Until then a connection may look whole although the line is dead. */
export const NOTICED_AFTER_MS = 60_000;
