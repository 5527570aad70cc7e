/*
 * Finds the picture of a shop item by the start of its name. The `?no-inline` on the imports makes
 * Vite keep each picture a file of its own, with a URL, instead of a data URI.
 */
import achievementsPlus10 from "./pictures/server-achievements-plus10.svg?no-inline";
import achievementsPlus5 from "./pictures/server-achievements-plus5.svg?no-inline";
import achievementsUnlock from "./pictures/server-achievements-unlock.svg?no-inline";
import avatarGifUnlock from "./pictures/server-avatar-gif-unlock.svg?no-inline";
import stickersPlus10 from "./pictures/server-stickers-plus10.svg?no-inline";
import stickersPlus5 from "./pictures/server-stickers-plus5.svg?no-inline";
import tagsUnlock from "./pictures/server-tags-unlock.svg?no-inline";
import voicePlus10 from "./pictures/server-voice-plus10.svg?no-inline";
import voicePlus5 from "./pictures/server-voice-plus5.svg?no-inline";

/**
 * The first match wins, so a longer prefix has to stand before a shorter one that it begins with.
 * None of these begins with another.
 */
const PICTURES: readonly (readonly [item: string, picture: string])[] = [
  ["achievements.unlock", achievementsUnlock],
  ["achievements.plus5", achievementsPlus5],
  ["achievements.plus10", achievementsPlus10],
  ["stickers.plus5", stickersPlus5],
  ["stickers.plus10", stickersPlus10],
  ["voice.plus5", voicePlus5],
  ["voice.plus10", voicePlus10],
  ["avatarGif.unlock", avatarGifUnlock],
];

/** What the service offers under a longer name still has its picture. */
export function productPictureOf(item: string): string {
  // "voice.plus10.v2" still finds the picture of "voice.plus10". "tags.unlock" has no entry above
  // and gets its picture through the fallback, as does any unknown item.
  return PICTURES.find(([known]) => item.startsWith(known))?.[1] ?? tagsUnlock;
}
