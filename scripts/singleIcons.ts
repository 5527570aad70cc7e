import { readFileSync } from "node:fs";
import type { Plugin } from "vite";

const PACKAGE = "lucide-react";
const ENTRY = `${PACKAGE}/dist/esm/${PACKAGE}.mjs`;

/**
 * For tests: loads each icon by itself. The package's entry loads all 1,700, once in every test file,
 * which takes longer than most of the tests. The build leaves out by itself what isn't drawn.
 */
export function singleIcons(): Plugin {
  const entry = readFileSync(`node_modules/${ENTRY}`, "utf8");
  const files = new Map<string, string>();
  for (const [, names = "", file = ""] of entry.matchAll(/export \{(.*)\} from '\.\/(icons.*)'/g)) {
    for (const [, name = ""] of names.matchAll(/default as (\w+)/g)) files.set(name, file);
  }

  function importEach(names: string): string {
    return names
      .split(",")
      .map((part) => part.trim())
      .filter(Boolean)
      .map((name) => `import ${name} from "${PACKAGE}/dist/esm/${files.get(name)}";`)
      .join("");
  }

  return {
    name: "single-icons",
    enforce: "pre",
    transform(code) {
      if (!code.includes(`"${PACKAGE}"`)) return null;
      return code.replace(
        new RegExp(`^import \\{([^}]*)\\} from "${PACKAGE}";`, "gm"),
        (_, names: string) => importEach(names),
      );
    },
  };
}
