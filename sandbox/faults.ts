import { refuse, Reply, reply } from './route';

export type Fault =
  /** The connection breaks: 'before' the request took effect, or 'after'. */
  | { lost: 'before' | 'after' }
  /** The reply comes after so many milliseconds, or when the promise has settled. */
  | { late: number | Promise<unknown> }
  | { refuse: number; code?: string; message?: string }
  /** One field of the reply, 'order.money.paidMinor', has another value; `undefined` takes it away. */
  | { change: string; to: unknown }
  /** The reply has this text in place of its own. */
  | { answer: string };

export function createFaults(knownRoutes: ReadonlySet<string>) {
  const waiting = new Map<string, Fault[]>();
  /** The next request to the route ('POST /orders') meets this fault; told twice, so do the next two. */
  function once(route: string, fault: Fault): void {
    if (!knownRoutes.has(route)) throw new Error(`The sandbox has no route '${route}'.`);
    waiting.set(route, [...(waiting.get(route) ?? []), fault]);
  }

  return {
    once,
    /** The answer to the next request to the route waits until somebody calls what this returns. */
    hold(route: string): () => void {
      let answer = () => {};
      once(route, { late: new Promise<void>((resolve) => (answer = resolve)) });
      return answer;
    },
    /** Forgets the faults that no request has met yet. */
    clear: () => waiting.clear(),
    take: (route: string): Fault | undefined => waiting.get(route)?.shift(),
  };
}

export type Faults = ReturnType<typeof createFaults>;

/** Runs a request with its fault. */
export async function withFault(
  fault: Fault | undefined,
  signal: AbortSignal,
  answer: () => Promise<Reply>,
): Promise<Reply> {
  if (!fault) return answer();
  if ('refuse' in fault) {
    const { refuse: status, code = 'SANDBOX_FAULT', message = '沙箱按要求拒绝' } = fault;
    throw refuse(status, code, message);
  }
  if ('lost' in fault) {
    if (fault.lost === 'after') await answer();
    // What a client sees of a connection that broke.
    throw new TypeError('fetch failed');
  }
  const real = await answer();
  if ('late' in fault) {
    await Promise.race([
      typeof fault.late === 'number' ? sleep(fault.late, signal) : fault.late,
      cut(signal),
    ]);
    return real;
  }
  if ('answer' in fault) return new Reply(real.status, fault.answer, real.headers);
  if (typeof real.body !== 'string') throw new Error('Only a JSON reply has fields to change.');
  return reply(real.status, changed(JSON.parse(real.body), fault.change.split('.'), fault.to));
}

function changed(value: unknown, [name, ...rest]: string[], to: unknown): unknown {
  if (name === undefined) return to;
  if (typeof value !== 'object' || value === null) throw new Error(`The reply has no field '${name}'.`);
  const copy: Record<string, unknown> = Array.isArray(value) ? ([...value] as never) : { ...value };
  copy[name] = changed(copy[name], rest, to);
  return copy;
}

function sleep(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms);
    signal.addEventListener('abort', () => clearTimeout(timer), { once: true });
  });
}

function cut(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    if (signal.aborted) reject(signal.reason);
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
}
