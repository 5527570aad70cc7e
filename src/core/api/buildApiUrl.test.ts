import { expect, it } from "vitest";
import { resolveApiBaseUrl } from "./baseAddresses";
import { buildApiUrl } from "./buildApiUrl";

it.each([
  ["", ""],
  ["stickers/a.png", `${resolveApiBaseUrl()}/stickers/a.png`],
  ["/stickers/a.png", `${resolveApiBaseUrl()}/stickers/a.png`],
  ["HTTPS://elsewhere.example/a.png", "HTTPS://elsewhere.example/a.png"],
  ["DATA:image/png,", `${resolveApiBaseUrl()}/DATA:image/png,`],
  ["blob:https://velmora.example/1", "blob:https://velmora.example/1"],
])("loads %j from %j", (path, address) => {
  expect(buildApiUrl(path)).toBe(address);
});
