import { fileAddress } from "../../core/api/fileAddress";
import { stripTrailingPunctuation, toWebAddress } from "./webAddress";

const SINGLE_URL_REGEX = /^https?:\/\/\S+$/i;
const MEDIA_EXTENSION_REGEX = /\.(?:gif|webp|apng|png|jpe?g|bmp|mp4|webm)(?=$|[?#])/i;
const VIDEO_EXTENSION_REGEX = /\.(?:mp4|webm)(?=$|[?#])/i;

export interface LinkedMedia {
  url: string;
  type: "image" | "video";
}

/** The picture or video that a message consists of, when its text is nothing but a link to one. */
export function extractEmbeddableMedia(text: string | null | undefined): LinkedMedia | null {
  const link = (text ?? "").trim();
  if (!SINGLE_URL_REGEX.test(link)) {
    return null;
  }
  const url = toWebAddress(stripTrailingPunctuation(link));
  if (!url || !isLikelyMediaUrl(url) || !fileAddress(url)) {
    return null;
  }
  return { url, type: VIDEO_EXTENSION_REGEX.test(url) ? "video" : "image" };
}

export function isLikelyMediaUrl(value: string): boolean {
  return MEDIA_EXTENSION_REGEX.test(value);
}
