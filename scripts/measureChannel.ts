/** Runs in the client's page while a guild's channel is open. */
import { workOfFrame } from "./workOfFrame";

export async function measureChannel(): Promise<{ scrolling: number[]; typing: number[] }> {
  const list = document.querySelector(".message-list-scroller > *")!;
  const field = document.querySelector<HTMLElement>(".composer textarea")!;
  const scrolling: number[] = [];
  // Older pages are loaded on the way.
  for (let frame = 0; frame < 600; frame += 1) {
    scrolling.push(await workOfFrame(() => void (list.scrollTop -= 60)));
  }
  field.focus();
  const typing: number[] = [];
  for (const letter of "Кто сегодня вечером идёт с нами смотреть на звёзды?") {
    typing.push(await workOfFrame(() => void document.execCommand("insertText", false, letter)));
  }
  return { scrolling, typing };
}
