import { isDeepStrictEqual } from 'node:util';

import { refuse, type SandboxRequest } from './route';
import { addToWorld, type World } from './world';

type AnyRequest = SandboxRequest<never>;

declare module './world' {
  interface World {
    /** What `oncePerKey` remembers. */
    keyedWrites: Map<string, { content: unknown; made: unknown }>;
  }
}

addToWorld('keyedWrites', () => new Map());

/** One page of a list, each item as `view` shows it. The client checks that its parameters come back. */
export function pageOf<Item, View = Item>(
  request: AnyRequest,
  items: readonly Item[],
  view?: (item: Item) => View,
) {
  return cut(items, count(request, 'page', 1), count(request, 'pageSize', 10), view);
}

/** The whole list, unless a page is asked for. */
export const listOrPageOf = <Item>(request: AnyRequest, items: readonly Item[]) =>
  request.query.page === undefined ? items : pageOf(request, items);

/** A page with its `pageCount`, which is at least 1. A page behind the end is empty. */
export function countedPageOf<Item, View = Item>(
  request: AnyRequest,
  items: readonly Item[],
  view?: (item: Item) => View,
) {
  const page = pageOf(request, items, view);
  return { ...page, pageCount: pageCountOf(items, page.pageSize) };
}

/** A page with its `pageCount`, for lists whose server answers a page behind the end with the last one. */
export function clampedPageOf<Item, View = Item>(
  request: AnyRequest,
  items: readonly Item[],
  view?: (item: Item) => View,
) {
  const pageSize = count(request, 'pageSize', 10);
  const pageCount = pageCountOf(items, pageSize);
  return { ...cut(items, Math.min(count(request, 'page', 1), pageCount), pageSize, view), pageCount };
}

const pageCountOf = (items: readonly unknown[], pageSize: number) =>
  Math.max(1, Math.ceil(items.length / pageSize));

function cut<Item, View>(
  items: readonly Item[],
  page: number,
  pageSize: number,
  view: (item: Item) => View = (item) => item as unknown as View,
) {
  const shown = items.slice((page - 1) * pageSize, page * pageSize);
  return { items: shown.map((item) => view(item)), total: items.length, page, pageSize };
}

function count(request: AnyRequest, name: string, fallback: number): number {
  const value = request.query[name] === undefined ? fallback : Number(request.query[name]);
  if (!Number.isSafeInteger(value) || value < 1) throw refuse(400, 'VALIDATION_ERROR', `${name} 无效`);
  return value;
}

/** The record that a route is about, or a 404. */
export function found<Item>(item: Item | null | undefined, code: string, message: string): Item {
  if (item === null || item === undefined) throw refuse(404, code, message);
  return item;
}

/** A text of the body; null when there is none. */
export const textOf = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value.trim() : null;

/**
 * A keyed write: the first request with a key makes the record, every later one gets the same record as it
 * stands now. So keep the record itself in the world and change it in place. The same key with other
 * content is a 409.
 */
export function oncePerKey<Made>(request: AnyRequest, world: World, make: () => Made): Made {
  const key = request.headers['idempotency-key'] ?? request.body.idempotencyKey;
  if (typeof key !== 'string' || !key) return make();
  const scope = scopeOf(request, request.route, key);
  const content = { path: request.path, body: request.body };
  const earlier = world.keyedWrites.get(scope);
  if (earlier) {
    if (!isDeepStrictEqual(earlier.content, content)) {
      throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', '幂等键已用于其他内容');
    }
    return earlier.made as Made;
  }
  const made = make();
  world.keyedWrites.set(scope, { content, made });
  return made;
}

const scopeOf = ({ account }: AnyRequest, route: string, key: unknown) =>
  JSON.stringify([account?.id ?? null, route, key]);

/** What the request's own idempotency key made at another route: for clients that never got their answer. */
export function originalOf<Made>(request: AnyRequest, world: World, route: string): Made | null {
  const key = request.query.idempotencyKey ?? request.headers['idempotency-key'];
  const original = world.keyedWrites.get(scopeOf(request, route, key));
  return (original?.made ?? null) as Made | null;
}
