import { randomUUID } from 'node:crypto';

import { isRecord } from '../src/core/json';
import { areaRoutes } from './areas';
import { controlRoutes } from './control';
import { createFaults, withFault } from './faults';
import { SANDBOX_BASE } from './hosts';
import { Refusal, refuse, Reply, reply, type Route, type SandboxRequest, under } from './route';
import { createHostRouter, type Match } from './router';
import { createWorld } from './world';

export interface LogEntry {
  method: string;
  path: string;
  query: string;
  /** The route that answered, or null when the sandbox has none. */
  route: string | null;
  /** The idempotency key of the header. */
  key: string | null;
  body: unknown;
}

interface SandboxOptions {
  now?: () => number;
  /** Routes that a test brings along. */
  routes?: Route[];
  /** Stands between every request and its route, for whoever decides on faults as the requests come. */
  between?: Between;
}

export type Between = (
  call: SandboxRequest,
  answer: () => Promise<Reply>,
  signal: AbortSignal,
) => Promise<Reply>;

/**
 * The stand-in for the platform's server. `handle` takes a request to any of the product's addresses, in
 * this process or behind `serve`.
 */
export function createSandbox(options: SandboxOptions = {}) {
  const world = createWorld(options.now);
  const log: LogEntry[] = [];
  const all = [...areaRoutes, ...(options.routes ?? [])];
  const routeKeys = new Set(all.map(({ key }) => key));
  const faults = createFaults(routeKeys);
  const find = createHostRouter([...all, ...under(SANDBOX_BASE, controlRoutes(log, faults))]);

  async function handle(request: Request): Promise<Response> {
    const response = await respond(request);
    response.headers.set('date', new Date(world.now()).toUTCString());
    return response;
  }

  async function respond(request: Request): Promise<Response> {
    const url = new URL(request.url);
    const found = find(request.method, url);
    const isStreamed = found?.match?.route.isStreamed;
    const bytes = isStreamed ? new Uint8Array() : new Uint8Array(await request.arrayBuffer());
    const json = request.headers.get('content-type')?.startsWith('application/json')
      ? parsed(new TextDecoder().decode(bytes))
      : undefined;
    const route = found?.match?.route.key ?? null;
    const key = request.headers.get('idempotency-key');
    const path = found?.path ?? url.pathname;
    if (found?.base !== SANDBOX_BASE)
      log.push({ method: request.method, path, query: url.search, route, key, body: json });

    try {
      if (!found?.match) {
        throw refuse(404, 'ROUTE_NOT_FOUND', `The sandbox has no route '${request.method} ${path}'.`);
      }
      const { match } = found;
      const token = /^Bearer (.+)$/.exec(request.headers.get('authorization') ?? '')?.[1] ?? null;
      const call: SandboxRequest = {
        method: request.method,
        path,
        route: match.route.key,
        params: match.params,
        query: Object.fromEntries(url.searchParams),
        headers: Object.fromEntries(request.headers),
        body: isRecord(json) ? json : {},
        bytes,
        chunks: chunksOf(isStreamed ? request.body : null),
        token,
        account: token ? world.sessions.accountOf(token) : null,
      };
      const answered = () =>
        withFault(faults.take(match.route.key), request.signal, () => answer(match, call));
      return toResponse(await (options.between?.(call, answered, request.signal) ?? answered()));
    } catch (error) {
      if (error instanceof Refusal) return toResponse(errorReply(error));
      throw error;
    }
  }

  async function answer({ route }: Match, call: SandboxRequest): Promise<Reply> {
    try {
      if (route.needsSession && !call.account) throw refuse(401, 'UNAUTHORIZED', '登录已失效');
      const result = await route.answer(call as SandboxRequest<string, never>, world);
      if (result instanceof Refusal) return errorReply(result);
      if (result instanceof Reply) return result;
      return result === undefined ? new Reply(204, null) : reply(200, result);
    } catch (error) {
      if (error instanceof Refusal) return errorReply(error);
      console.error(`The sandbox failed at '${route.key}':`, error);
      return errorReply(refuse(500, 'INTERNAL_ERROR', 'The sandbox failed; see its output.'));
    }
  }

  return {
    handle,
    /** Whether a route of the sandbox's own stands behind the address. */
    knows: (method: string, url: URL) => Boolean(find(method, url)?.match),
    world,
    log,
    /** The requests to a route so far, 'GET /plaza', or all of a method, 'POST'. */
    sent(what: string): LogEntry[] {
      if (what.includes(' ') && !routeKeys.has(what)) throw new Error(`The sandbox has no route '${what}'.`);
      return log.filter(({ method, route }) => route === what || method === what);
    },
    faults,
  };
}

export type Sandbox = ReturnType<typeof createSandbox>;

async function* chunksOf(body: ReadableStream<Uint8Array> | null): AsyncIterable<Uint8Array> {
  try {
    if (body) yield* body;
  } catch {
    throw refuse(400, 'IncompleteBody', 'The body broke off.');
  }
}

function errorReply({ status, code, message }: Refusal): Reply {
  return reply(status, { code, message, requestId: randomUUID() });
}

function toResponse({ status, body, headers }: Reply): Response {
  return new Response(body as BodyInit | null, { status, headers });
}

function parsed(text: string): unknown {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return text;
  }
}
