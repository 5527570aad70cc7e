import { build, type Rolldown } from "vite";

/** A module with all that it imports, for a page without the client: its exports lie under the name. */
export async function pageScript(entry: string, name: string): Promise<string> {
  const built = (await build({
    configFile: false,
    logLevel: "error",
    build: { write: false, lib: { entry, formats: ["iife"], name } },
  })) as Rolldown.RolldownOutput[];
  return built[0]!.output[0].code;
}
