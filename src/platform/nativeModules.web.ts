/*
 * Keeps replacements for native modules in a map that is filled by hand, and sends their events
 * through an `EventTarget` of its own. Lookups read the map at each call, so a module can be
 * exchanged at any time.
 */
import type { NativeModules } from './ports';
import { untilRestart } from './untilRestart';

const modules = untilRestart(new Map<string, Record<string, unknown>>());
const events = new EventTarget();

export const nativeModules: NativeModules = {
  find: (name) => modules.get(name) ?? null,
  onEvent(name, listener) {
    // An `EventTarget` ignores a function it already has. With a new one per call, the same
    // listener can be added twice and removed singly.
    const receive = (event: Event) => listener((event as CustomEvent<unknown>).detail);
    events.addEventListener(name, receive);
    return () => events.removeEventListener(name, receive);
  },
};

/** Stands in for a module of the phone; null takes it away. */
export function installNativeModule(name: string, module: Record<string, unknown> | null): void {
  if (module) modules.set(name, module);
  else modules.delete(name);
}

export function emitNativeEvent(name: string, payload: unknown): void {
  events.dispatchEvent(new CustomEvent(name, { detail: payload }));
}
