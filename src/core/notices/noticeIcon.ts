import { initialsOf } from "../api/textLimits";
import { resolveMediaUrl } from "../people/mediaUrl";
import { readDataUrl } from "../readDataUrl";
import type { Path } from "../records";

/** Notices carry their picture as data, because the desktop shell has no session to fetch it with. */
const icons = new Map<string, string>();
const initials = new Map<string, string>();

const SIZE = 96;

/** The picture as a data URL; null when there is none to show. */
export async function resolveNotificationIcon(source: Path): Promise<string | null> {
  const address = resolveMediaUrl(source);
  if (!address || address.startsWith("data:")) return address || null;
  const known = icons.get(address);
  if (known) return known;
  try {
    const response = await fetch(address, { credentials: "include" });
    const isImage = response.headers.get("content-type")?.startsWith("image/");
    if (!response.ok || !isImage) return null;
    const icon = await readDataUrl(await response.blob());
    icons.set(address, icon);
    return icon;
  } catch {
    // The notice is shown without a picture.
    return null;
  }
}

/** The first letter of a name on a round ground, for people without a picture. */
export function createDefaultAvatar(name: string): string | null {
  const label = name.trim();
  const key = label.toLowerCase() || "default";
  const known = initials.get(key);
  if (known) return known;

  const canvas = document.createElement("canvas");
  canvas.width = SIZE;
  canvas.height = SIZE;
  const context = canvas.getContext("2d");
  if (!context) return null;

  const ground = context.createLinearGradient(0, 0, SIZE, SIZE);
  ground.addColorStop(0, "#4ad8c5");
  ground.addColorStop(1, "#2abfb3");
  context.fillStyle = ground;
  context.beginPath();
  context.arc(SIZE / 2, SIZE / 2, SIZE / 2, 0, 2 * Math.PI);
  context.fill();

  context.fillStyle = "#1c1c1c";
  context.font = "600 48px system-ui, -apple-system, Segoe UI, sans-serif";
  context.textAlign = "center";
  context.textBaseline = "middle";
  context.fillText(initialsOf(label) || "U", SIZE / 2, SIZE / 2 + 2);

  const image = canvas.toDataURL("image/png");
  initials.set(key, image);
  return image;
}
