/**
 * A file as an answer, or the part of it that was asked for: without parts nobody can move about in a long sound, and
 * Safari plays none at all.
 */
export function bytesAnswer(file: Blob, headers: Headers, range: string | undefined): Response {
  headers.set("Accept-Ranges", "bytes");
  const asked = /^bytes=(\d*)-(\d*)$/.exec(range ?? "");
  if (!asked || (!asked[1] && !asked[2])) return inPieces(file, 200, headers);
  const [start, end] = rangeOf(asked[1]!, asked[2]!, file.size);
  if (start >= file.size || start > end) {
    headers.set("Content-Range", `bytes */${file.size}`);
    return new Response(null, { status: 416, headers });
  }
  headers.set("Content-Range", `bytes ${start}-${end}/${file.size}`);
  return inPieces(file.slice(start, end + 1), 206, headers);
}

/** Only as fast as they are taken: whole, the files of a few slow readers would fill the memory. */
function inPieces(part: Blob, status: number, headers: Headers): Response {
  headers.set("Content-Length", String(part.size));
  return new Response(part.stream(), { status, headers });
}

function rangeOf(from: string, to: string, size: number): [number, number] {
  if (!from) return [Math.max(0, size - Number(to)), size - 1];
  return [Number(from), to ? Math.min(Number(to), size - 1) : size - 1];
}
