import { readdirSync, readFileSync } from "node:fs";

/**
 * The rules of .oxlintrc.json, and above them the house: imports point down this list, and features know of
 * each other only the files at the top of their folders. `npm run check` reads both.
 */
const FLOORS = [
  { folders: ["core"], message: "core stands below everything else and draws nothing." },
  { folders: ["ui"], message: "ui knows core only." },
  {
    folders: ["worklets"],
    message: "The audio thread has nothing of the page.",
    standsAlone: true,
  },
  {
    folders: ["voice"],
    message:
      "The voice session knows worklets, ui and core; guild rooms and calls hand in what they do differently.",
  },
  {
    folders: ["messages"],
    message:
      "The chat knows voice, ui and core; channels and dialogs hand in what they do differently.",
  },
  {
    folders: [
      "sign-in",
      "home",
      "directory",
      "guild",
      "server-settings",
      "dm",
      "calls",
      "guild-voice",
      "profiles",
      "account",
      "store",
      "support",
      "admin",
    ],
    message:
      "Features never reach up into the shell, and of each other they know only the files at the top of the folder.",
    areFeatures: true,
  },
  {
    folders: ["shell"],
    message: "The shell opens features by the files at the top of their folder.",
  },
];

const known = new Set(FLOORS.flatMap(({ folders }) => folders));
for (const { name } of readdirSync("src", { withFileTypes: true }).filter((one) =>
  one.isDirectory(),
)) {
  if (!known.has(name)) throw new Error(`src/${name} has no floor in oxlint.config.mjs.`);
}

/** What a floor may not import: all above it, and what features keep to themselves. */
function closedTo(floor) {
  const place = FLOORS.indexOf(floor);
  return FLOORS.flatMap(({ folders, areFeatures }, index) => {
    if (index > place || (floor.standsAlone && index < place)) {
      return folders.map((folder) => `**/${folder}/**`);
    }
    return areFeatures ? folders.map((folder) => `**/${folder}/*/**`) : [];
  });
}

const rules = JSON.parse(readFileSync(".oxlintrc.json", "utf8"));

export default {
  ...rules,
  overrides: [
    ...rules.overrides,
    ...FLOORS.map((floor) => ({
      files: floor.folders.map((folder) => `src/${folder}/**`),
      rules: {
        "no-restricted-imports": [
          "error",
          { patterns: [{ group: closedTo(floor), message: floor.message }] },
        ],
      },
    })),
  ],
};
