import type { ScrollOffsets } from './AndroidScrollMemoryContext';

export interface Scrollable {
  /** False while there is nothing to scroll. */
  attached(): boolean;
  scrollTo(offset: number): void;
  /** Calls back on the next animation frame, unless the returned function is called first. */
  onNextFrame(callback: () => void): () => void;
}

export interface ScrollMemory {
  /** Starts over with the offset that is remembered under this key. */
  open(key: string | undefined, offsets: ScrollOffsets): void;
  /** What the list's owner says at each drawing: is the data there, and is it still the same session? */
  update(ready: boolean, scopeCurrent?: () => boolean): void;
  show(): void;
  hide(): void;
  viewportChanged(height: number): void;
  contentChanged(height: number): void;
  /** Whoever does something on the page isn't taken away from there, unless the data is still on its way. */
  touched(): void;
  dragged(offset: number): void;
  /** `length` is the content's at that moment. A browser may tell of a new one only after this. */
  scrolled(offset: number, length?: number): void;
  /** The member looks at another app. With or without a key, the page will be where it was, unless they go on. */
  leave(): void;
}

interface Restore {
  /** What was remembered when the restore began. */
  readonly expected: number | undefined;
  readonly offset: number;
  retried: boolean;
}

type State =
  /** To be restored as soon as the list is ready and long enough. */
  | { name: 'pending'; restore: Restore }
  /** Sent there when the list had this geometry, but not seen there yet. */
  | { name: 'requested'; restore: Restore; geometry: string }
  /** Arrived: from now on every offset is remembered. */
  | { name: 'confirmed' }
  /** The user has dragged: remembered as well, and never restored again. */
  | { name: 'userOwned' }
  /** Another list has remembered something newer under the same key: this one stays out of it. */
  | { name: 'invalidated' };

export function createScrollMemory(scrollable: Scrollable): ScrollMemory {
  let key = '';
  let offsets: ScrollOffsets = new Map();
  let ready = false;
  let scopeCurrent: (() => boolean) | undefined;
  let shown = false;
  let state: State = { name: 'confirmed' };
  let viewport = 0;
  let content = 0;
  let position = 0;
  /**
   * Since a look at another app, until the member touches the page: their place, and how long the page was. When it's
   * read again, it's short meanwhile and scrolls up.
   */
  let left: { position: number; content: number } | null = null;
  let cancelRetry = () => {};

  function enter(next: State): void {
    cancelRetry();
    state = next;
  }

  function startOver(): void {
    const expected = offsets.get(key);
    const offset = Math.max(0, Number.isFinite(expected) ? Number(expected) : 0);
    enter({ name: 'pending', restore: { expected, offset, retried: false } });
  }

  const mayAct = () =>
    key !== '' && shown && state.name !== 'invalidated' && (!scopeCurrent || scopeCurrent() === true);

  /** Two lists can share a key: the one that finds a newer offset must not restore over it. */
  function overtaken(): boolean {
    if (!('restore' in state) || Object.is(offsets.get(key), state.restore.expected)) return false;
    enter({ name: 'invalidated' });
    return true;
  }

  function restore(cause: 'shown' | 'geometry' | 'retry'): void {
    if (!mayAct() || !ready || overtaken() || !('restore' in state)) return;
    const { restore: current } = state;
    if (viewport <= 0 || content <= 0 || content - viewport + 1 < current.offset) return;
    const geometry = `${viewport}:${content}`;
    if (cause === 'shown' && state.name === 'requested' && state.geometry === geometry) return;
    if (!scrollable.attached()) return;

    state = { name: 'requested', restore: current, geometry };
    scrollable.scrollTo(current.offset);

    const inPlace = () => mayAct() && ready && 'restore' in state && state.restore === current;
    if (!inPlace()) return;
    if (current.retried || current.offset === 0) {
      // A list that was there already reports no scrolling. Left unconfirmed, it would later be torn back here.
      if (Math.abs(position - current.offset) <= 1) confirm(current);
      return;
    }
    // A list that is still laying itself out may ignore the first request.
    current.retried = true;
    cancelRetry = scrollable.onNextFrame(() => {
      if (inPlace()) restore('retry');
    });
  }

  function confirm(arrived: Restore): void {
    enter({ name: 'confirmed' });
    offsets.set(key, arrived.offset);
  }

  function comeBack(isRetry = false): void {
    if (!left || left.position === position) return;
    // Another length means that it's being read, or has other content, such as a ticket in place of its form.
    if (Math.abs(content - left.content) > viewport / 4) return;
    scrollable.scrollTo(left.position);
    if (!isRetry) scrollable.onNextFrame(() => comeBack(true));
  }

  return {
    open(nextKey = '', nextOffsets) {
      if (nextKey !== key) left = null;
      key = nextKey;
      offsets = nextOffsets;
      startOver();
    },
    update(nextReady, nextScopeCurrent) {
      ready = nextReady;
      scopeCurrent = nextScopeCurrent;
    },
    show() {
      shown = true;
      if (ready || state.name === 'userOwned') restore('shown');
      else startOver();
    },
    hide() {
      shown = false;
      cancelRetry();
    },
    viewportChanged(height) {
      if (!Number.isFinite(height) || height <= 0) return;
      viewport = height;
      restore('geometry');
    },
    contentChanged(height) {
      if (!Number.isFinite(height) || height < 0) return;
      content = height;
      restore('geometry');
      comeBack();
    },
    touched() {
      left = null;
      if (ready && mayAct() && state.name === 'pending') enter({ name: 'userOwned' });
    },
    dragged(offset) {
      left = null;
      if (!mayAct() || overtaken() || !Number.isFinite(offset)) return;
      enter({ name: 'userOwned' });
      offsets.set(key, Math.max(0, offset));
    },
    scrolled(offset, length = content) {
      const end = length - viewport;
      // A page that ends before their place takes them to its end. But members scroll without a touch too, as with a key.
      const isTaken = left && end + 1 < left.position && (position === left.position || offset + 1 >= end);
      if (left && offset !== position && !isTaken) left.position = offset;
      position = offset;
      if (!mayAct() || !(ready || state.name === 'userOwned')) return;
      if (overtaken() || !Number.isFinite(offset)) return;
      // Positions passed on the way to the remembered one must not replace it.
      if (state.name === 'pending') return;
      if (state.name === 'requested') {
        const { restore: current } = state;
        if (Math.abs(offset - current.offset) <= 1) confirm(current);
        return;
      }
      offsets.set(key, Math.max(0, offset));
    },
    leave() {
      if (!left || left.position === position) left = { position, content };
    },
  };
}
