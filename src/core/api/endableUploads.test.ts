/*
 * Checks that an upload which ends early resolves to null only when it was taken back, and
 * otherwise rejects with its own failure.
 */
import { expect, test } from "vitest";
import { createEndableUploads } from "./endableUploads";

const untilEnded = (signal: AbortSignal) =>
  new Promise<string>((_, fail) =>
    signal.addEventListener("abort", () => fail(new Error("ended"))),
  );

test("of several uploads the one that is taken back ends without a failure", async () => {
  const uploads = createEndableUploads<"avatar" | "banner">();
  const avatar = uploads.send("avatar", untilEnded);
  const banner = uploads.send("banner", async () => "/banner.png");
  uploads.takeBack("avatar");
  // This upload ignores its signal, so taking it back changes nothing and the reply still arrives.
  uploads.takeBack("banner");
  expect(await Promise.all([avatar, banner])).toEqual([null, "/banner.png"]);
  await expect(uploads.send("avatar", () => Promise.reject(new Error("cut")))).rejects.toThrow(
    "cut",
  );
});
