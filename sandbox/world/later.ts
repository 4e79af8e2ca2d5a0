import { addToWorld } from '../world';

export type Verdict = 'approved' | 'rejected';

interface Matter {
  name: string;
  decide: (verdict: Verdict) => void;
}

export interface Later {
  /** What nobody has decided yet, the oldest first. */
  waiting: Matter[];
  /** Matters are approved by themselves after so many milliseconds. With null they wait for `decide`. */
  delayMs: number | null;
  add(name: string, decide: Matter['decide']): void;
  /** Decides all that waits under this name. It throws when nothing does. */
  decide(name: string, verdict?: Verdict): void;
}

declare module '../world' {
  interface World {
    /** What the platform's staff or a provider decide some time after the request. */
    later: Later;
  }
}

addToWorld('later', () => {
  function settle(matter: Matter, verdict: Verdict): void {
    if (!later.waiting.includes(matter)) return;
    later.waiting = later.waiting.filter((other) => other !== matter);
    matter.decide(verdict);
  }

  const later: Later = {
    waiting: [],
    delayMs: null,
    add(name, decide) {
      const matter = { name, decide };
      later.waiting.push(matter);
      if (later.delayMs !== null) setTimeout(() => settle(matter, 'approved'), later.delayMs);
    },
    decide(name, verdict = 'approved') {
      const matters = later.waiting.filter((matter) => matter.name === name);
      if (!matters.length) throw new Error(`No '${name}' waits for a decision.`);
      for (const matter of matters) settle(matter, verdict);
    },
  };
  return later;
});
