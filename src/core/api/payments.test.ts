import { expect, test, vi } from "vitest";
import { aUser } from "../session/aSession.testing";
import { apiClient } from "./apiClient";
import { fakeService } from "./fakeService.testing";
import { getPaymentHistory, purchaseSubscription } from "./payments";

test.each([null, {}, { items: null, total: null }])(
  "the history %j is an empty one",
  async (reply) => {
    fakeService({ "GET /payments/history?limit=10&offset=0": reply });
    expect(await getPaymentHistory({ limit: 10 })).toEqual({ items: [], total: 0 });
  },
);

test("a plan that staff took back is bought anew, also from a purse filled as it was before", async () => {
  fakeService();
  const post = vi.spyOn(apiClient, "post");
  for (const coinsBalance of [0, 0, 50]) {
    await purchaseSubscription({ plan: "premium", period: 1 }, aUser({ coinsBalance }));
  }
  const keys = post.mock.calls.map(([, , options]) => JSON.stringify(options?.params));
  expect([keys[0] === keys[1], keys[1] === keys[2]]).toEqual([true, false]);
});
