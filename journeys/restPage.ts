// Runs in the phone's page before the app, and keeps track of what the app is busy with.

declare global {
  interface Window {
    /** Waits a frame. Answers whether the app has done nothing since the last call, and waits for nothing. */
    wasAtRest?(): Promise<boolean>;
  }
}

/** Longer timers are deadlines and polls, which nobody would wait for. */
const SHORT_TIMER_MS = 350;

const awaited = new Set<unknown>();
let hasStirred = true;

function stir(): void {
  hasStirred = true;
}

/** Answers what ends it. */
function begin(work: unknown): () => void {
  awaited.add(work);
  return () => {
    if (awaited.delete(work)) stir();
  };
}

/** Shows `see` what each call of a built-in method returns. */
function observe<Owner, Name extends keyof Owner>(
  owner: Owner,
  name: Name,
  see: (result: Owner[Name] extends (...values: never) => infer Result ? Result : never) => void,
): void {
  owner[name] = new Proxy(owner[name] as Owner[Name] & (() => never), {
    apply(method, self, values) {
      const result = Reflect.apply(method, self, values);
      see(result);
      return result;
    },
  });
}

function awaitEither(target: EventTarget, ...events: string[]): void {
  const end = begin(target);
  for (const event of events) target.addEventListener(event, end);
}

observe(IDBFactory.prototype, 'open', (request) => awaitEither(request, 'success', 'error'));
observe(IDBDatabase.prototype, 'transaction', (transaction) => awaitEither(transaction, 'complete', 'abort'));
if (window.isSecureContext) {
  for (const name of ['encrypt', 'decrypt', 'digest', 'generateKey'] as const) {
    observe(SubtleCrypto.prototype, name, (result) => {
      const end = begin(result);
      result.then(end, end);
    });
  }
}

const { setTimeout: start, clearTimeout: stop } = window as Window;
Object.assign(window, {
  setTimeout(work: () => void, ms = 0, ...values: unknown[]) {
    const timer = start(work, ms, ...values);
    if (ms <= SHORT_TIMER_MS) start(begin(timer), ms);
    return timer;
  },
  clearTimeout(timer: number) {
    awaited.delete(timer);
    stop(timer);
  },
});

addEventListener('scroll', stir, { capture: true, passive: true });
new MutationObserver(stir).observe(document, {
  subtree: true,
  childList: true,
  characterData: true,
  attributeFilter: ['aria-disabled', 'readonly', 'role'],
});

const isSliding = (motion: Animation) =>
  motion instanceof CSSAnimation &&
  motion.playState === 'running' &&
  motion.effect?.getComputedTiming().endTime !== Infinity;

window.wasAtRest = async () => {
  await new Promise(requestAnimationFrame);
  // React draws in tasks of its own, which all come before this one.
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout: 500 }));
  const wasAtRest = !hasStirred && awaited.size === 0 && !document.getAnimations().some(isSliding);
  hasStirred = false;
  return wasAtRest;
};

export {};
