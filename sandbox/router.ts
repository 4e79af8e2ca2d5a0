import type { Route } from './route';

interface Compiled {
  route: Route;
  /** The first segment is the method. */
  segments: string[];
  /** A digit for each segment, the higher the more it lets through. Routes are tried in this order. */
  looseness: string;
}

export interface Match {
  route: Route;
  params: Record<string, string>;
}

const isName = (segment: string) => segment.startsWith('{');
const isRest = (segment: string) => segment.startsWith('{...');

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
  const byPattern = new Map<string, Compiled>();
  for (const route of routes) {
    const pattern = route.key.replace(/\{(\.{3})?\w+\}/g, '{$1}');
    if (byPattern.has(pattern)) throw new Error(`Two routes answer '${route.key}'.`);
    const segments = route.key.split('/');
    const looseness = segments.map((segment) => (isRest(segment) ? 2 : isName(segment) ? 1 : 0)).join('');
    byPattern.set(pattern, { route, segments, looseness });
  }
  const table = [...byPattern.values()].sort((a, b) => (a.looseness < b.looseness ? -1 : 1));

  return (method: string, path: string): Match | null => {
    const given = `${method} ${path}`.split('/');
    const found = table.find(({ segments }) => fits(segments, given));
    if (!found) return null;
    const params: Record<string, string> = {};
    found.segments.forEach((segment, i) => {
      if (isRest(segment)) params[segment.slice(4, -1)] = decodeURIComponent(given.slice(i).join('/'));
      else if (isName(segment)) params[segment.slice(1, -1)] = decodeURIComponent(given[i]!);
    });
    return { route: found.route, params };
  };
}

function fits(segments: string[], given: string[]): boolean {
  const isAsLong = segments.some(isRest) ? given.length >= segments.length : given.length === segments.length;
  return isAsLong && segments.every((segment, i) => isName(segment) || segment === given[i]);
}
