import { PRODUCTION_API_BASE } from '../src/core/settings';
import type { Account } from './world/accounts';
import type { World } from './world';

/** The names in braces of a route: 'GET /posts/{id}' has `id`. A last `{...key}` takes all the rest. */
type ParamNames<Key extends string> = Key extends `${string}{${infer Name}}${infer Rest}`
  ? (Name extends `...${infer Bare}` ? Bare : Name) | ParamNames<Rest>
  : never;

export interface SandboxRequest<Params extends string = string, Who = Account | null> {
  method: string;
  /** The path under the route's base, without the query. */
  path: string;
  /** The route as its table names it, 'GET /posts/{id}'. */
  route: string;
  params: Record<Params, string>;
  query: Partial<Record<string, string>>;
  /** The headers, with their names in lower case. */
  headers: Partial<Record<string, string>>;
  /** The fields of a JSON body; empty when there was none. */
  body: Record<string, unknown>;
  /** The body as it came. */
  bytes: Uint8Array;
  /** The body of a `streamed` route, as it comes; `body` and `bytes` are empty there. */
  chunks: AsyncIterable<Uint8Array>;
  token: string | null;
  account: Who;
}

type Handler<Key extends string, Who> = (
  request: SandboxRequest<ParamNames<Key>, Who>,
  world: World,
) => unknown;

export interface Route {
  /** The address that the route's path stands under. */
  base: string;
  key: string;
  needsSession: boolean;
  isStreamed?: boolean;
  answer: (request: SandboxRequest<string, never>, world: World) => unknown;
}

/**
 * Routes for signed-in members: 'METHOD /path/{name}' and what it answers. A returned value is the JSON
 * reply, `undefined` an empty one; `refuse` and `reply` make the others. Without a session it's a 401.
 */
export function routes<Key extends string>(table: { [K in Key]: Handler<K, Account> }): Route[] {
  return list(table, true);
}

/** Routes that anyone may call; `account` is null for a stranger. */
export function openRoutes<Key extends string>(table: { [K in Key]: Handler<K, Account | null> }): Route[] {
  return list(table, false);
}

/** Puts routes under another base than the API's. The sandbox serves every host that a route names. */
export function under(base: string, table: Route[]): Route[] {
  return table.map((route) => ({ ...route, base }));
}

/** Routes whose bodies may be too large for memory, and which read them from `chunks` themselves. */
export function streamed(table: Route[]): Route[] {
  return table.map((route) => ({ ...route, isStreamed: true }));
}

export const isRoute = (value: unknown): value is Route =>
  typeof value === 'object' && value !== null && 'needsSession' in value && 'answer' in value;

function list(table: Record<string, unknown>, needsSession: boolean): Route[] {
  return Object.entries(table).map(([key, answer]) => ({
    base: PRODUCTION_API_BASE,
    key,
    needsSession,
    answer: answer as Route['answer'],
  }));
}

/** Any reply that isn't plain JSON with status 200. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body: string | Uint8Array | ReadableStream<Uint8Array> | null,
    readonly headers: Record<string, string> = {},
  ) {}
}

export function reply(status: number, body: unknown): Reply {
  return new Reply(status, JSON.stringify(body), { 'content-type': 'application/json' });
}

export function htmlPage(html: string): Reply {
  return new Reply(200, html, { 'content-type': 'text/html; charset=utf-8' });
}

/** An error reply. Thrown or returned, it comes to the same. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export function refuse(status: number, code: string, message: string): Refusal {
  return new Refusal(status, code, message);
}
