const KILOBYTE = 1024;
const MEGABYTE = 1024 * 1024;

/** A file's size beside its name; nothing when it is unknown. */
export function formatSize(bytes: number | null | undefined): string {
  if (bytes === null || bytes === undefined || Number.isNaN(bytes)) {
    return "";
  }
  if (bytes < KILOBYTE) {
    return `${bytes} B`;
  }
  return bytes < MEGABYTE
    ? `${(bytes / KILOBYTE).toFixed(1)} KB`
    : `${(bytes / MEGABYTE).toFixed(1)} MB`;
}
