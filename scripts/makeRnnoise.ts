/**
 * Makes public/worklets/rnnoise.wasm, the denoiser of the microphone, from its published build and
 * the adapter beside this file. Run it again after a change of either:
 * `node --import tsx scripts/makeRnnoise.ts`
 */
import { execFileSync } from "node:child_process";
import { mkdirSync } from "node:fs";

const PUBLISHED = "node_modules/@jitsi/rnnoise-wasm/dist/rnnoise.wasm";
const ADAPTER = "scripts/rnnoise.wat";

mkdirSync("public/worklets", { recursive: true });
// The tool is fetched for the occasion: it is larger than much of what the daily work needs.
const tool = ["--yes", "--package=binaryen@132.0.0", "wasm-merge", "--enable-bulk-memory"];
// Each file with the name under which the other one imports from it.
const modules = [PUBLISHED, "rnnoise", ADAPTER, "a"];
execFileSync("npx", [...tool, ...modules, "--output", "public/worklets/rnnoise.wasm"], {
  stdio: "inherit",
});
