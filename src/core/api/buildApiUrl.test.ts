/*
 * Checks which addresses `buildApiUrl` lets through and which it answers with an empty string. The
 * expected values are built from the resolved API base, so the tests follow whatever address the
 * build is configured with.
 */
import { expect, it } from "vitest";
import { resolveMediaUrl } from "../people/mediaUrl";
import { resolveApiBaseUrl } from "./baseAddresses";
import { buildApiUrl } from "./buildApiUrl";

const api = resolveApiBaseUrl();
const { origin, host } = new URL(api);

it.each([
  ["", ""],
  ["uploads/a.png", `${api}/uploads/a.png`],
  ["/uploads/a.png?name=%D0%BC.png", `${api}/uploads/a.png?name=%D0%BC.png`],
  ["/dm/attachments/7", `${api}/dm/attachments/7`],
  ["/stickers/7/file", `${api}/stickers/7/file`],
  ["/uploads/3f2a?name=a.png", `${api}/uploads/3f2a?name=a.png`],
  ["/files/7/a..png", `${api}/files/7/a..png`],
  [`${origin}/club/api/uploads/a.png`, `${origin}/club/api/uploads/a.png`],
  ["HTTPS://elsewhere.example/api/a.png", "HTTPS://elsewhere.example/api/a.png"],
  ["blob:https://velmora.example/1", "blob:https://velmora.example/1"],
])("loads %j from %j", (path, address) => {
  expect(buildApiUrl(path)).toBe(address);
});

// Each path is tried bare and behind several spellings of the API's address: absolute, with a
// doubled slash, with an encoded letter and mixed case, and without a scheme.
it.each([
  "/auth/me?requestKey=thief&x=.png",
  "/uploads/../auth/me",
  "/uploads/%2e%2e%2fauth/me",
  "/dm/attachments/7/../../7",
  "/stickers/7",
  "/messages/history/7#a.png",
])("asks the service for nothing but files: not for %j, however it is written", (path) => {
  const addresses = [
    `${api}${path}`,
    `${origin}//api${path}`,
    `${origin}/%61PI${path}`,
    `//${host}/api${path}`,
  ];
  // Joined, the results are empty only if every one of them is; an address that slips through
  // shows up in the failure.
  expect([path, ...addresses].map(buildApiUrl).join("")).toBe("");
  expect([`/api${path}`, ...addresses].map(resolveMediaUrl).join("")).toBe("");
});
