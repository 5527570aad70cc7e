/**
 * Makes public/worklets/rnnoise.wasm, the denoiser of the microphone, from its published build and
 * the adapter beside this file. Run it again after a change of either:
 * `node --import tsx scripts/makeRnnoise.ts`
 */
import { execFileSync } from "node:child_process";
import { mkdirSync } from "node:fs";

mkdirSync("public/worklets", { recursive: true });
// Fetched for the occasion: the tool is larger than all that the daily work needs together.
execFileSync(
  "npx",
  [
    ...["--yes", "--package=binaryen@132.0.0", "wasm-merge", "--enable-bulk-memory"],
    ...["node_modules/@jitsi/rnnoise-wasm/dist/rnnoise.wasm", "rnnoise"],
    // The published build imports from a module of this name.
    ...["scripts/rnnoise.wat", "a"],
    ...["--output", "public/worklets/rnnoise.wasm"],
  ],
  { stdio: "inherit" },
);
