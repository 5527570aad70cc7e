/** By its type or, where the system knows none, by its name. */
export function isGifFile(file: File | null | undefined): boolean {
  return (
    file?.type.toLowerCase() === "image/gif" || Boolean(file?.name.toLowerCase().endsWith(".gif"))
  );
}
