import type { Page } from "@playwright/test";

/** How much of the time the page's thread is busy, in percent, and how many frames a second it shows. */
export interface PageLoad {
  busy: number;
  frames: number;
}

/** The result watches the page for a while, as often as it is called. */
export async function watchPage(page: Page, seconds = 4): Promise<() => Promise<PageLoad>> {
  const thread = await page.context().newCDPSession(page);
  await thread.send("Performance.enable", { timeDomain: "threadTicks" });

  async function busySeconds(): Promise<number> {
    const { metrics } = await thread.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value;
  }

  return async () => {
    const before = await busySeconds();
    const frames = await page.evaluate(async (duration) => {
      const end = performance.now() + duration * 1000;
      let count = 0;
      while (performance.now() < end) {
        await new Promise(requestAnimationFrame);
        count += 1;
      }
      return count / duration;
    }, seconds);
    const busy = ((await busySeconds()) - before) / seconds;
    return { busy: Math.round(busy * 1000) / 10, frames: Math.round(frames) };
  };
}
