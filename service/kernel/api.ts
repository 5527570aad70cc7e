import { Hono, type Context } from "hono";
import { z } from "zod";
import type { Id } from "../../src/core/records";
import { requireSession, type SignedInCaller } from "../accounts/sessions";
import { isStaff } from "../accounts/users";
import { readLarge } from "./bodies";
import { aPicture } from "./inputs";
import { readJson, readJsonWithPictures } from "./json";
import { measure } from "./metrics";
import { allowShells } from "./origins";
import { refuse, Refusal } from "./refusal";
import { answerOnce } from "./requestKeys";
import type { Service } from "./service";

/** One request, as its handler sees it: that of a signed-in user unless said otherwise. */
export type Call<Body = undefined, Who = SignedInCaller> = Who & {
  service: Service;
  context: Context;
  body: Body;
  /** An id of the path. */
  id: (name: string) => Id;
  /** Free text of the path. */
  text: (name: string) => string;
  query: (name: string) => string | undefined;
  /** A whole number of the query, from 0 up. */
  number: (name: string) => number | undefined;
};

// A refused field is answered with its own message, and with this one where it has none.
z.config({ customError: () => refuse.input().message });

type Shape = z.ZodRawShape;
type BodyOf<S extends Shape> = z.infer<z.ZodObject<S>>;
type Handler<Body, Who> = (call: Call<Body, Who>) => unknown;

interface Register<Who> {
  (path: string, handler: Handler<undefined, Who>): void;
  <S extends Shape>(path: string, shape: S, handler: Handler<BodyOf<S>, Who>): void;
}

/** Declares endpoints for one kind of caller: `signedIn.post("/friends/request", { username }, ask)`. */
export interface Endpoints<Who = SignedInCaller> {
  get: Register<Who>;
  post: Register<Who>;
  patch: Register<Who>;
  delete: Register<Who>;
}

export interface Api {
  /** The router behind "/api", for the few answers that are no JSON. */
  router: Hono;
  open: Endpoints<object>;
  signedIn: Endpoints;
  staff: Endpoints;
}

export function createApi(service: Service): Api {
  const router = new Hono();
  router.use(allowShells);
  router.use(async (context, next) => {
    checkCsrf(context);
    if (!isRead(context.req.method) && !UNKEPT.test(context.req.path)) {
      service.storage.requireRoom(context.req.method === "DELETE" ? 0 : undefined);
    }
    await next();
    if (!isRead(context.req.method)) service.changed(context.res.ok ? undefined : 0);
  });
  router.onError((error, context) => {
    if (error instanceof Refusal) return context.json({ message: error.message }, error.status);
    if (error instanceof z.ZodError)
      return context.json({ message: error.issues[0]?.message }, 400);
    console.error(error);
    return context.json({ message: "Внутренняя ошибка сервера." }, 500);
  });

  const endpoints = <Who extends object>(identify: (context: Context) => Who): Endpoints<Who> => {
    const register =
      (method: string): Register<Who> =>
      <S extends Shape>(
        path: string,
        shapeOrHandler: S | Handler<undefined, Who>,
        shapedHandler?: Handler<BodyOf<S>, Who>,
      ) => {
        const shape = typeof shapeOrHandler === "function" ? null : z.object(shapeOrHandler);
        const hasPictures = shape && Object.values(shape.shape).includes(aPicture);
        const readBody = (context: Context, { user }: Partial<SignedInCaller>): Promise<unknown> =>
          hasPictures && user
            ? readLarge(service, user.id, () => readJsonWithPictures(context))
            : readJson(context);
        const handler = (shapedHandler ?? shapeOrHandler) as Handler<unknown, Who>;
        const answer = async (context: Context): Promise<Response> => {
          const caller = identify(context);
          const body = shape ? shape.parse(await readBody(context, caller)) : undefined;
          // The body may take minutes, and nobody keeps his rights by sending it slowly.
          const who = identify(context);
          const run = async (): Promise<Response> => {
            const reply = await handler({ ...who, service, context, body, ...readers(context) });
            if (reply instanceof Response) return reply;
            return reply === undefined ? context.body(null, 204) : context.json(reply);
          };
          return method === "GET" ? run() : answerOnce(service, context, who, body, run);
        };
        router.on(method, numericIds(path), (context) =>
          measure(service, "http", `${method} ${path}`, () => answer(context)),
        );
      };
    return {
      get: register("GET"),
      post: register("POST"),
      patch: register("PATCH"),
      delete: register("DELETE"),
    };
  };

  const signedIn = (context: Context): SignedInCaller => requireSession(service, context);
  return {
    router,
    open: endpoints(() => ({})),
    signedIn: endpoints(signedIn),
    staff: endpoints((context) => {
      const caller = signedIn(context);
      if (!isStaff(caller.user)) throw refuse.right();
      return caller;
    }),
  };
}

const CSRF_FREE = /^\/api\/(auth\/(login|register|refresh|password\/.*)|telemetry\/client)$/;

/** Signing in and out goes on when nothing can be kept: at worst it has to be done again. */
const UNKEPT = /^\/api\/(auth\/(login|refresh|logout)|telemetry\/client)$/;

function checkCsrf(context: Context): void {
  if (isRead(context.req.method) || CSRF_FREE.test(context.req.path)) return;
  const expected = /(?:^|;\s*)csrf_token=([^;]*)/.exec(context.req.header("cookie") ?? "")?.[1];
  if (!expected || context.req.header("x-csrf-token") !== expected) throw refuse.csrf();
}

function isRead(method: string): boolean {
  return method === "GET" || method === "HEAD" || method === "OPTIONS";
}

/** Parameters named "...Id" or "id" match digits only, so that fixed words in their place win. */
function numericIds(path: string): string {
  return path.replace(/:(id|\w+Id)\b/g, ":$1{[0-9]+}");
}

function readers(context: Context): Pick<Call, "id" | "text" | "query" | "number"> {
  const text = (name: string): string => context.req.param(name) ?? "";
  const query = (name: string): string | undefined => context.req.query(name);
  return {
    id: (name) => Number(text(name)),
    text,
    query,
    number(name) {
      const value = query(name);
      if (value && !/^\d{1,15}$/.test(value)) throw refuse.input();
      return value ? Number(value) : undefined;
    },
  };
}
