import { statfsSync } from "node:fs";

export function freeBytes(folder: string): number {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize;
  } catch {
    // Nothing can be kept in a folder that is gone.
    return 0;
  }
}
