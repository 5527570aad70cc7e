import { expect, test } from "vitest";
import { fakeService } from "./fakeService.testing";
import { getPaymentHistory } from "./payments";

test.each([null, {}, { items: null, total: null }])(
  "the history %j is an empty one",
  async (reply) => {
    fakeService({ "GET /payments/history?limit=10&offset=0": reply });
    expect(await getPaymentHistory({ limit: 10 })).toEqual({ items: [], total: 0 });
  },
);
