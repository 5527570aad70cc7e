/*
 * Runs codec parameters through the schema for a client's track: an ordinary opus set passes,
 * while a line break or semicolon in a name or value is refused.
 */
import { expect, test } from "vitest";
import { rtpParameters } from "./capabilities";

const described = (parameters: object) => ({
  codecs: [{ mimeType: "audio/opus", payloadType: 111, clockRate: 48_000, parameters }],
  encodings: [{ ssrc: 1 }],
});

test.each([
  [{ minptime: 10, useinbandfec: 1, "sprop-stereo": "0" }, true],
  [{ x: "1\r\na=inactive" }, false],
  [{ "x\r\na=inactive": 1 }, false],
  [{ x: "1;stereo=1" }, false],
])("codec parameters %j reach the others: %s", (parameters, isTaken) => {
  expect(rtpParameters.safeParse(described(parameters)).success).toBe(isTaken);
});
