type Listener = (...given: unknown[]) => void;

export class EventEmitter {
  readonly #listeners = new Map<string, Set<Listener>>();

  addListener(name: string, listener: Listener) {
    this.#listeners.set(name, (this.#listeners.get(name) ?? new Set<Listener>()).add(listener));
    return { remove: () => this.removeListener(name, listener) };
  }

  removeListener(name: string, listener: Listener): void {
    this.#listeners.get(name)?.delete(listener);
  }

  removeAllListeners(name: string): void {
    this.#listeners.delete(name);
  }

  emit(name: string, ...given: unknown[]): void {
    for (const listener of new Set(this.#listeners.get(name))) listener(...given);
  }
}

/** What a native class, such as a response or a player, is built on. */
export class SharedObject extends EventEmitter {
  release(): void {}
}

/** A native module with these functions, constants and classes. Like each of Expo's, it can send events. */
export const expoModule = <Members extends object>(members?: Members) =>
  Object.assign(new EventEmitter(), members);
