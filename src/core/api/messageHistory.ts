import { listOf, pageOf, toId } from "../recordFields";
import type { IdLike } from "../recordFields";
import type { CursorPage, Id, Message } from "../records";
import type { ApiCache } from "./apiCache";
import { apiClient } from "./apiClient";
import { requestPage } from "./cursorPages";
import type { PageRequest } from "./cursorPages";

interface Places<One> {
  pagePath: (id: Id) => string;
  pinsPath: (id: Id) => string;
  /** The newest page of each place, whatever size it was asked in. */
  pageCache: ApiCache<CursorPage<One>>;
  pinCache: ApiCache<One[]>;
  /** Left to the service where there is none. */
  pageSize?: number;
}

/** Where the messages of all channels, or of all dialogs, come from, and where they are held for the reader's return. */
export function messageHistory<One extends Message>(places: Places<One>) {
  const { pagePath, pinsPath, pageCache, pinCache, pageSize } = places;

  async function page(
    place: IdLike,
    { beforeId, limit, force = false }: PageRequest = {},
  ): Promise<CursorPage<One>> {
    const id = toId(place);
    if (id === null) return pageOf<One>(null);
    const request = () => requestPage<One>(pagePath(id), { beforeId, limit: limit ?? pageSize });
    return beforeId ? request() : pageCache.getOrFetch(id, request, { force });
  }

  async function pins(place: IdLike, { force = false }: { force?: boolean } = {}): Promise<One[]> {
    const id = toId(place);
    if (id === null) return [];
    const request = async () =>
      listOf((await apiClient.get<One[] | { items: One[] }>(pinsPath(id))).data);
    return pinCache.getOrFetch(id, request, { force });
  }

  const peekPage = (place: IdLike) => pageCache.peek(toId(place));
  const peekPins = (place: IdLike) => pinCache.peek(toId(place));
  /** Without a usable id, every place's; likewise for the pins. */
  const forgetPage = (place?: IdLike): void => pageCache.invalidate(toId(place));
  const forgetPins = (place?: IdLike): void => pinCache.invalidate(toId(place));

  return {
    page,
    pins,

    // Warming up before navigation. Nobody waits for these, and the screen asks again for what is missing:
    // a failure has nobody to go to.
    prefetchPage: async (place: IdLike): Promise<CursorPage<One> | null> => {
      const id = toId(place);
      if (id === null) return null;
      return pageCache.getOrFetch(id, () => requestPage<One>(pagePath(id))).catch(() => null);
    },
    prefetchPins: async (place: IdLike): Promise<One[] | null> =>
      toId(place) === null ? null : pins(place).catch(() => null),

    peekPage,
    peekPins,
    kept: (place: IdLike) => ({ page: peekPage(place), pins: peekPins(place) }),
    keepPage: (place: IdLike, kept: CursorPage<Message>): void =>
      pageCache.set(toId(place), kept as CursorPage<One>),
    keepPins: (place: IdLike, kept: readonly Message[]): void =>
      pinCache.set(toId(place), kept as One[]),
    forgetPage,
    forgetPins,
    forget(place: IdLike): void {
      forgetPage(place);
      forgetPins(place);
    },
  };
}
