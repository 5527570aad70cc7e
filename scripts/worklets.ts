import { build, type Plugin } from "vite";

/** Addresses that never change, because the client names them and other hosts may serve them. */
const PROCESSORS = new Map([
  ["worklets/aec-processor", "src/worklets/aecProcessor.ts"],
  ["worklets/rnnoise-processor", "src/worklets/rnnoiseProcessor.ts"],
]);

/** Builds the processors of the audio thread with the client, and on demand while developing. */
export function worklets(): Plugin {
  return {
    name: "worklets",
    async generateBundle() {
      const building = [...PROCESSORS].map(async ([fileName, entry]) => {
        this.emitFile({ type: "asset", fileName, source: await bundleScript(entry) });
      });
      await Promise.all(building);
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const [path = ""] = (request.url ?? "").slice(1).split("?");
        const entry = PROCESSORS.get(path);
        if (!entry) {
          next();
          return;
        }
        bundleScript(entry).then((script) => {
          // The address has no ending to tell it by, and browsers insist.
          response.setHeader("Content-Type", "text/javascript; charset=utf-8");
          response.end(script);
        }, next);
      });
    },
  };
}

/** One file that imports nothing: the audio thread is loaded with single modules. */
export async function bundleScript(entry: string): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    build: {
      write: false,
      target: "es2022",
      modulePreload: false,
      rolldownOptions: { input: entry, preserveEntrySignatures: "strict" },
    },
  });
  const [output] = [result].flat();
  if (!output || !("output" in output)) throw new Error(`${entry} was not built.`);
  return output.output[0].code;
}
