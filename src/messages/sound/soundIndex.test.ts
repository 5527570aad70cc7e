// @vitest-environment node
import { expect, it } from "vitest";
import { aRecording } from "./aRecording.testing";
import { withSoundIndex } from "./soundIndex";
import { elementsOf, numberAt } from "./webmElements";

it("a recording gets its length, and an index that leads to each second of it", async () => {
  const file = new Blob([aRecording(3)], { type: "audio/webm" });
  const indexed = await withSoundIndex(file);
  expect(indexed.type).toBe("audio/webm");

  const bytes = new Uint8Array(await indexed.arrayBuffer());
  // The elements to descend into: the length, the entries' times and their places lie nested in
  // these.
  const parents = [0x18538067, 0x1549a966, 0x1c53bb6b, 0xbb, 0xb7];
  const found = [...elementsOf(bytes, parents)];
  const all = (id: number) => found.filter((one) => one.id === id);
  const numbers = (id: number) =>
    all(id).map(({ body, next }) => numberAt(bytes, body, next - body));
  const [duration] = all(0x4489);
  // The start of the last block, 2000 + 49 × 20 ms; the 20 ms that it lasts are not counted.
  expect(new DataView(bytes.buffer).getFloat64(duration!.body)).toBe(2980);
  expect(numbers(0xb3)).toEqual([0, 1000, 2000]);
  const [segment] = all(0x18538067);
  // Places count from the segment's body, so that offset is added before looking for a cluster's
  // id there.
  expect(numbers(0xf1).map((place) => numberAt(bytes, segment!.body + place, 4))).toEqual(
    Array(3).fill(0x1f43b675),
  );

  // With a length other than zero partsOf returns null, and the very same Blob comes back.
  expect(await withSoundIndex(indexed), "it has both now").toBe(indexed);
});

// The first two fail at the head; the torn one has no block, so its duration stays 0.
it.each([
  ["empty", []],
  ["of another kind", [0x4f, 0x67, 0x67, 0x53, 0, 2]],
  ["torn before its sound", [...aRecording(1).subarray(0, 100)]],
])("a file that is %s stays as it is", async (_, bytes) => {
  const file = new Blob([new Uint8Array(bytes)]);
  expect(await withSoundIndex(file)).toBe(file);
});
