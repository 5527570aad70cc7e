/**
 * The whole check of the project: types, lint, format, unit tests, build and browser tests. What does
 * not need the build runs beside it. Ends with one line that counts everything.
 */
import { spawn } from "node:child_process";
import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { ensureBrowser, HOW_TO_INSTALL } from "./browser";

const UNIT_REPORT = ".cache/unit.json";
const BROWSER_REPORT = ".cache/browser.json";

interface BrowserReport {
  stats: { expected: number; flaky: number; unexpected: number };
}

let passed = 0;
let failed = 0;

mkdirSync(".cache", { recursive: true });
// Both reports of an earlier run go first. Otherwise a run that dies before writing its own would
// be counted with the old numbers.
rmSync(UNIT_REPORT, { force: true });
rmSync(BROWSER_REPORT, { force: true });

await Promise.all([
  check("types", "tsc", ["--noEmit"]),
  check("lint", "oxlint", ["-c", "oxlint.config.mjs", "--type-aware", "--deny-warnings"]),
  check("format", "oxfmt", ["--check", "."]),
  check("build", "vite", ["build", "--logLevel", "warn"]),
]);
await unitTests();
await browserTests();

console.log(`\n${passed} passed, ${failed} failed`);
// Setting the code instead of calling process.exit lets Node write out what is still pending and
// end by itself.
process.exitCode = failed ? 1 : 0;

/**
 * Counts as one pass or one failure, whatever the command found. A failing command still resolves,
 * so Promise.all waits for all four and the tests after them run too. The output is shown on
 * failure alone.
 */
async function check(title: string, command: string, args: string[]): Promise<void> {
  const { ok, output } = await run(command, args);
  count(ok ? 1 : 0, ok ? 0 : 1);
  console.log(`${ok ? "✓" : "✗"} ${title}${ok ? "" : `\n${output}`}`);
}

async function unitTests(): Promise<void> {
  const args = ["run", "--reporter=dot", "--reporter=json", `--outputFile.json=${UNIT_REPORT}`];
  const { ok, output } = await run("vitest", args);
  const report = read<{ numPassedTests: number; numFailedTests: number }>(UNIT_REPORT);
  // Without a readable report both numbers are undefined, and the defaults in countTests turn them
  // into 0.
  countTests("unit tests", ok, output, report?.numPassedTests, report?.numFailedTests);
}

async function browserTests(): Promise<void> {
  const browser = ensureBrowser();
  if (!browser) {
    count(0, 1);
    console.log(`✗ browser tests\n${HOW_TO_INSTALL}`);
    return;
  }
  const args = ["test", "--reporter=scripts/browserProgress.ts,json"];
  const settings = { CHROMIUM: browser, PLAYWRIGHT_JSON_OUTPUT_NAME: BROWSER_REPORT };
  // They take minutes, and tell themselves how far they are and what fails.
  const { ok, output } = await run("playwright", args, settings, "inherit");
  const report = read<BrowserReport>(BROWSER_REPORT);
  const { expected = 0, flaky = 0, unexpected = 0 } = report?.stats ?? {};
  // A test that passed on a retry counts as passed: 40 expected and 2 flaky give 42.
  countTests("browser tests", ok, output, expected + flaky, unexpected);
}

/** A run that broke off without a report, or failed outside any test, still counts as a failure. */
function countTests(title: string, ok: boolean, output: string, good = 0, bad = 0): void {
  // With a failed exit, 0 counted failures become 1 while 3 stay 3.
  const failures = ok ? bad : Math.max(bad, 1);
  count(good, failures);
  console.log(`${failures ? "✗" : "✓"} ${title} (${good})${failures ? `\n${output}` : ""}`);
}

function count(good: number, bad: number): void {
  passed += good;
  failed += bad;
}

/**
 * A missing file and broken JSON both give null.
 */
function read<T>(path: string): T | null {
  try {
    return JSON.parse(readFileSync(path, "utf8")) as T;
  } catch {
    return null;
  }
}

function run(
  command: string,
  args: string[],
  environment: NodeJS.ProcessEnv = {},
  shown: "pipe" | "inherit" = "pipe",
): Promise<{ ok: boolean; output: string }> {
  return new Promise((resolve) => {
    const child = spawn(`node_modules/.bin/${command}`, args, {
      env: { ...process.env, ...environment },
      stdio: ["ignore", shown, shown],
    });
    let output = "";
    // With "inherit" the child has no streams here, so output stays empty.
    child.stdout?.on("data", (text: Buffer) => (output += text.toString()));
    child.stderr?.on("data", (text: Buffer) => (output += text.toString()));
    child.on("error", (error) => resolve({ ok: false, output: error.message }));
    // Waits for "close" because by then both streams have ended and the output is complete. A
    // process killed by a signal has the code null and so isn't ok.
    child.on("close", (code) => resolve({ ok: code === 0, output }));
  });
}
