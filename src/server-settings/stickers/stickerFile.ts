/**
 * Words a file's format and size for the upload preview.
 */
const KILOBYTE = 1024;

/** "PNG - 12.5 KB" */
export function describeStickerFile({ type, size }: Pick<File, "type" | "size">): string {
  // An empty type has no second part and gives UNKNOWN; "image/png" gives PNG.
  const format = type.split("/")[1]?.toUpperCase() || "UNKNOWN";
  const kilobytes = size / KILOBYTE;
  // Exactly 1024 KB still reads "1024.0 KB"; 1536 KB reads "1.50 MB".
  const amount =
    kilobytes > KILOBYTE ? `${(kilobytes / KILOBYTE).toFixed(2)} MB` : `${kilobytes.toFixed(1)} KB`;
  return `${format} - ${amount}`;
}
