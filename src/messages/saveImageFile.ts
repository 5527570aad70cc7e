import { fetchFile } from "./serviceFiles";

/** The browser has taken over the download by then. */
const RELEASE_AFTER_MS = 1500;

/** Saves a picture to the reader's device. A failure goes to the console only. */
export async function saveImageFile(
  address: string | null | undefined,
  fileName?: string | null,
): Promise<void> {
  if (!address) {
    return;
  }
  try {
    const response = await fetchFile(address);
    if (!response.ok) {
      throw new Error(`Failed to download image: ${response.status}`);
    }
    download(await response.blob(), fileName || "image");
  } catch (error) {
    console.warn("Failed to save image", error);
  }
}

function download(file: Blob, fileName: string): void {
  const objectAddress = URL.createObjectURL(file);
  const link = document.createElement("a");
  link.href = objectAddress;
  link.download = fileName;
  link.rel = "noopener";
  document.body.append(link);
  link.click();
  link.remove();
  window.setTimeout(() => URL.revokeObjectURL(objectAddress), RELEASE_AFTER_MS);
}
