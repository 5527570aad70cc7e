/*
 * Bundles the measuring script, runs it in a freshly launched Chromium page and turns the
 * milliseconds it returns into printable lines. The denoiser is judged by its ratio to the bare
 * module from the same run, so the speed of the machine largely cancels out. Missing the goal
 * changes only a word in the output; nothing throws.
 */
import { readFile } from "node:fs/promises";
import { chromium } from "@playwright/test";
import { findBrowser } from "./browser";
import type { measureWorklets } from "./measureWorklets";
import { bundleScript } from "./worklets";

/** A frame of the denoiser may cost this many times what the bare module takes. */
const DENOISER_GOAL = 1.3;

/** What 10 ms of sound cost in the processors of the audio thread, as lines to print. */
export async function benchWorklets(): Promise<string[]> {
  const { bareDenoiser, denoiser, echoCanceller } = await measureInBrowser();
  const ratio = denoiser / bareDenoiser;
  const verdict = ratio > DENOISER_GOAL ? "missed" : "held";
  return [
    `denoiser: ${ms(denoiser)} for 10 ms of sound, ${ratio.toFixed(2)} times the bare module's ${ms(bareDenoiser)} (goal ${DENOISER_GOAL}: ${verdict})`,
    `echo canceller: ${ms(echoCanceller)} for 10 ms of sound`,
  ];
}

async function measureInBrowser(): ReturnType<typeof measureWorklets> {
  const [script, wasm, browser] = await Promise.all([
    bundleScript("scripts/measureWorklets.ts"),
    readFile("public/worklets/rnnoise.wasm", "base64"),
    chromium.launch({ executablePath: findBrowser() ?? undefined }),
  ]);
  try {
    const page = await browser.newPage();
    return await page.evaluate(
      async ([source, module]) => {
        // The script arrives as text, and a blob URL lets the page import it as a module.
        // Arguments of `evaluate` are serialised, which is why the wasm travels as base64.
        const address = URL.createObjectURL(new Blob([source!], { type: "text/javascript" }));
        const page = (await import(address)) as { measureWorklets: typeof measureWorklets };
        return page.measureWorklets(module!);
      },
      [script, wasm],
    );
  } finally {
    await browser.close();
  }
}

function ms(value: number): string {
  return `${value.toFixed(3)} ms`;
}
