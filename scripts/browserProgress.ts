import { stripVTControlCharacters } from "node:util";
import type { FullConfig, Reporter, Suite, TestCase, TestError } from "@playwright/test/reporter";

/** In a log; a terminal has one line that is always up to date. */
const TELL_EVERY_MS = 20_000;
const CLEAR_LINE = "\r\u001b[K";

/** Tells how far the browser tests are, and of each failure as soon as it is known. */
export default class BrowserProgress implements Reporter {
  #tests: TestCase[] = [];
  #done = 0;
  #failed = 0;
  #toldAt = Date.now();

  onBegin(_config: FullConfig, suite: Suite): void {
    this.#tests = suite.allTests();
    this.#tell();
  }

  onTestEnd(test: TestCase, { errors, retry }: { errors: TestError[]; retry: number }): void {
    const isTriedAgain = !test.ok() && retry < test.retries;
    if (!isTriedAgain) this.#done += 1;
    if (!test.ok()) {
      if (!isTriedAgain) this.#failed += 1;
      this.#print(`✗ ${nameOf(test)}`, ...errors.map(textOf));
    }
    if (process.stdout.isTTY || Date.now() - this.#toldAt > TELL_EVERY_MS) this.#tell();
  }

  onError(error: TestError): void {
    this.#print(textOf(error));
  }

  onEnd(): void {
    this.#print(
      ...this.#tests
        .filter((test) => test.outcome() === "flaky")
        .map((test) => `  needed another try: ${nameOf(test)}`),
    );
  }

  #tell(): void {
    const text = `  browser tests: ${this.#done} of ${this.#tests.length}, ${this.#failed} failed`;
    this.#toldAt = Date.now();
    if (process.stdout.isTTY) process.stdout.write(CLEAR_LINE + text);
    else console.log(text);
  }

  #print(...texts: string[]): void {
    const { isTTY } = process.stdout;
    if (isTTY) process.stdout.write(CLEAR_LINE);
    // Playwright colours its errors.
    for (const text of texts) console.log(isTTY ? text : stripVTControlCharacters(text));
  }
}

function nameOf(test: TestCase): string {
  // Before the file stand an empty title and the project's.
  return test.titlePath().slice(2).join(" › ");
}

function textOf({ stack, message, value, snippet = "" }: TestError): string {
  return `${stack ?? message ?? value}\n${snippet}\n`;
}
