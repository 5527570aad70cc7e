/*
 * Checks how a feed turns into a file name and a package address, and how releases are ordered by
 * code and version. Most cases are table rows with the input first and the expected result last.
 */
import { expect, test } from "vitest";
import {
  buildFallbackApkName,
  normalizeAndroidRelease,
  resolveAndroidDownloadBaseUrl,
  sanitizeFileName,
} from "./androidRelease";
import { compareVersions, hasNewerAndroidRelease } from "./versions";

// Each run of characters outside letters, digits, "_", "." and "-" becomes one "-". The slashes of
// "../../etc/passwd" go while its dots stay, and a blank name gives the default.
test.each([
  ["My App 1.2", "My-App-1.2.apk"],
  ["release.APK", "release.APK"],
  ["приложение.apk", "-.apk"],
  ["../../etc/passwd", "..-..-etc-passwd.apk"],
  ["  ", "Velmora-Mobile.apk"],
])("the file %j is kept as %j", (file, name) => {
  expect(sanitizeFileName(file)).toBe(name);
});

test.each([
  [{ version: "1.4.2", versionCode: 42 }, "Velmora-Mobile-1.4.2.apk"],
  [{ version: "", versionCode: 42 }, "Velmora-Mobile-42.apk"],
  [{ version: "", versionCode: 0 }, "Velmora-Mobile-latest.apk"],
  [{ version: "1/../../x y", versionCode: 0 }, "Velmora-Mobile-1-..-..-x-y.apk"],
])("a release without a file name, %j", (release, name) => {
  expect(buildFallbackApkName(release)).toBe(name);
  expect(normalizeAndroidRelease(release).file).toBe(name);
});

test.each([
  [{ downloadUrl: "https://files.test/a.apk" }, "https://files.test/a.apk"],
  [{ downloadUrl: "files/app.apk", file: "b.apk" }, "/files/app.apk"],
  [{ downloadUrl: "/app.apk" }, "/app.apk"],
  [{ file: "app release.apk" }, "/downloads/android/app%20release.apk"],
  [{ downloadUrl: "https://", file: "b.apk" }, "/downloads/android/b.apk"],
  [{}, ""],
  [null, ""],
])("the package of the feed %j", (feed, address) => {
  // The base depends on the environment, so the rows hold only the path after it.
  const expected = address.startsWith("/") ? resolveAndroidDownloadBaseUrl() + address : address;
  expect(normalizeAndroidRelease(feed).downloadUrl).toBe(expected);
});

// Parts count as numbers, so 1.10 is above 1.9, and a missing part equals 0.
test.each([
  ["1.2", "1.2.0", 0],
  ["1.10", "1.9", 1],
  ["build 2.10.3-rc1", "2.10.3", 1],
  ["1.2-beta", "1.2", 0],
  ["", "0.1", -1],
])("version %j against %j", (left, right, order) => {
  expect(compareVersions(left, right)).toBe(order);
});

test("the codes decide, and the names where the codes can't", () => {
  const installed = { version: "1.2.0", versionCode: 41 };
  const isNewer = (version: string, versionCode: number) =>
    hasNewerAndroidRelease(installed, { version, versionCode });
  expect(isNewer("1.0", 42)).toBe(true);
  expect(isNewer("9.0", 40)).toBe(false);
  expect(isNewer("1.2.1", 41)).toBe(true);
  // Code 0 means that the feed gave none, so the names decide although 0 is below 41.
  expect(isNewer("1.2.1", 0)).toBe(true);
  expect(isNewer("1.2", 0)).toBe(false);
});
