import type { Page } from "@playwright/test";

/** Pixels a frame. */
const SPEED = 60;
const SCROLL_MS = 5000;

/** What each frame costs the page's one thread while a list is scrolled to and fro. */
export async function scrollWork(page: Page, selector: string): Promise<number[]> {
  return page.evaluate(
    async ({ of, speed, duration }) => {
      const list = document.querySelector(of)!;
      const work: number[] = [];
      const end = performance.now() + duration;
      let way = speed;
      while (performance.now() < end) {
        await new Promise(requestAnimationFrame);
        const start = performance.now();
        const before = list.scrollTop;
        list.scrollTop += way;
        if (list.scrollTop === before) way = -way;
        // Painted by then.
        await new Promise<void>((done) => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => done();
          port2.postMessage(null);
        });
        work.push(performance.now() - start);
      }
      return work;
    },
    { of: selector, speed: SPEED, duration: SCROLL_MS },
  );
}
