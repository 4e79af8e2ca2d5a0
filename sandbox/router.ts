import type { Route } from './route';

interface Compiled {
  route: Route;
  segments: string[];
}

export interface Match {
  route: Route;
  params: Record<string, string>;
}

const isName = (segment: string) => segment.startsWith('{');

/** Finds the base that an address stands under, the longest that fits, and the route there. */
export function createHostRouter(routes: readonly Route[]) {
  const hosts = [...new Set(routes.map(({ base }) => base))]
    .sort((a, b) => b.length - a.length)
    .map((base) => ({ base, find: createRouter(routes.filter((route) => route.base === base)) }));

  return (method: string, url: URL) => {
    const address = url.origin + url.pathname;
    const host = hosts.find(({ base }) => address === base || address.startsWith(`${base}/`));
    if (!host) return null;
    const path = address.slice(host.base.length) || '/';
    return { base: host.base, path, match: host.find(method, path) };
  };
}

/** Finds the route of a request; where a fixed path and one with `{names}` both fit, the fixed one wins. */
export function createRouter(routes: readonly Route[]) {
  const byShape = new Map<string, Compiled[]>();
  const shapeOf = (method: string, segments: string[]) => `${method} ${segments.length}`;
  const seen = new Set<string>();

  for (const route of routes) {
    const [method, path] = route.key.split(' ') as [string, string];
    const segments = path.split('/');
    const plain = `${method} ${segments.map((segment) => (isName(segment) ? '{}' : segment)).join('/')}`;
    if (seen.has(plain)) throw new Error(`Two routes answer '${route.key}'.`);
    seen.add(plain);
    const shape = shapeOf(method, segments);
    byShape.set(shape, [...(byShape.get(shape) ?? []), { route, segments }]);
  }
  for (const list of byShape.values()) list.sort(fixedFirst);

  return (method: string, path: string): Match | null => {
    const given = path.split('/');
    const found = byShape
      .get(shapeOf(method, given))
      ?.find(({ segments }) => segments.every((segment, i) => isName(segment) || segment === given[i]));
    if (!found) return null;
    const params: Record<string, string> = {};
    found.segments.forEach((segment, i) => {
      if (isName(segment)) params[segment.slice(1, -1)] = decodeURIComponent(given[i]!);
    });
    return { route: found.route, params };
  };
}

function fixedFirst(a: Compiled, b: Compiled): number {
  const first = a.segments.findIndex((segment, i) => isName(segment) !== isName(b.segments[i]!));
  return first < 0 ? 0 : isName(a.segments[first]!) ? 1 : -1;
}
