/** Whether the user is looking at the page. */
export interface PageAttention {
  isActive: () => boolean;
  /** Gives the way to end it. */
  onReturn: (listener: () => void) => () => void;
}

export const pageAttention: PageAttention = {
  isActive: () => !document.hidden && document.hasFocus(),
  onReturn(listener) {
    window.addEventListener("focus", listener);
    document.addEventListener("visibilitychange", listener);
    return () => {
      window.removeEventListener("focus", listener);
      document.removeEventListener("visibilitychange", listener);
    };
  },
};
