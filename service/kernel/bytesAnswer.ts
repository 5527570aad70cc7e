/**
 * A file as an answer, or the part of it that was asked for: without parts nobody can move about in a long sound, and
 * Safari plays none at all.
 */
export function bytesAnswer(
  bytes: Uint8Array<ArrayBuffer>,
  headers: Headers,
  range: string | undefined,
): Response {
  headers.set("Accept-Ranges", "bytes");
  const asked = /^bytes=(\d*)-(\d*)$/.exec(range ?? "");
  if (!asked || (!asked[1] && !asked[2])) return new Response(bytes, { headers });
  const [start, end] = rangeOf(asked[1]!, asked[2]!, bytes.length);
  if (start >= bytes.length || start > end) {
    headers.set("Content-Range", `bytes */${bytes.length}`);
    return new Response(null, { status: 416, headers });
  }
  headers.set("Content-Range", `bytes ${start}-${end}/${bytes.length}`);
  return new Response(bytes.subarray(start, end + 1), { status: 206, headers });
}

function rangeOf(from: string, to: string, size: number): [number, number] {
  if (!from) return [Math.max(0, size - Number(to)), size - 1];
  return [Number(from), to ? Math.min(Number(to), size - 1) : size - 1];
}
