const MOST_KEYS = 24;

/** One build of a page's list. */
export interface ScrollGeneration {
  generation: number;
  /** Where the list starts. */
  offset: number;
  /** Does nothing while the page is inactive, or once a newer list has been built. */
  save: (offset: number) => void;
}

/** The places of one page, by key. */
export function createScrollPositions() {
  const offsets = new Map<string, number>();
  let now: { key?: string; active: boolean; list: ScrollGeneration } | undefined;

  function build(key: string | undefined, generation: number): ScrollGeneration {
    return {
      generation,
      offset: key ? (offsets.get(key) ?? 0) : 0,
      save(offset) {
        if (!key || !now?.active || now.list.generation !== generation) return;
        offsets.set(key, Math.max(0, offset));
        const [earliest = key] = offsets.keys();
        if (offsets.size > MOST_KEYS) offsets.delete(earliest);
      },
    };
  }

  return {
    /** The list to draw: a new one for another key, and when the page becomes active again. */
    follow(key: string | undefined, active: boolean): ScrollGeneration {
      if (now && now.key === key && (now.active || !active)) now.active = active;
      else now = { key, active, list: build(key, now ? now.list.generation + 1 : 0) };
      return now.list;
    },
  };
}
