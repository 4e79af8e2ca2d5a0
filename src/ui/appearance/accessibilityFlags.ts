/*
 * Mirrors three accessibility settings in a view state that starts with all of them false. The
 * first subscriber starts one observation that later ones share, and the last to leave ends it.
 * The state outlives an observation, so the next one starts from the values last seen.
 */
import { createViewState } from '../../core/createViewState';
import type { Accessibility, AccessibilitySetting } from '../../platform/ports';

export type AndroidAccessibilityFlags = Readonly<Record<AccessibilitySetting, boolean>>;

export interface AccessibilityFlags {
  getSnapshot(): AndroidAccessibilityFlags;
  subscribe(listener: () => void): () => void;
}

/** The phone's accessibility settings, observed while anyone listens; a setting it can't tell keeps its value. */
export function createAccessibilityFlags(accessibility: Accessibility): AccessibilityFlags {
  const { getSnapshot, subscribe, change } = createViewState<AndroidAccessibilityFlags>({
    reduceMotion: false,
    reduceTransparency: false,
    highContrast: false,
  });
  let listening = 0;
  let stop: (() => void) | null = null;

  function observe(): () => void {
    // Cleared when the observation stops, so that an answer still under way can no longer change
    // the state.
    let observing = true;
    const answered = new Set<AccessibilitySetting>();

    const take = (setting: AccessibilitySetting, on: unknown) => {
      if (!observing || typeof on !== 'boolean') return;
      // Marked even when the value is the same, since an equal report is still newer than a
      // pending answer.
      answered.add(setting);
      if (getSnapshot()[setting] !== on) change({ [setting]: on });
    };
    const ask = async (setting: AccessibilitySetting) => {
      try {
        const on = await accessibility.get(setting);
        // A change reported meanwhile is newer than this answer.
        if (!answered.has(setting)) take(setting, on);
      } catch {
        // The setting keeps its value.
      }
    };

    // Listening starts before asking, so a change in between isn't missed. The setting left out
    // here is asked once per observation and not followed.
    const removals = (['reduceMotion', 'highContrast'] as const).map((setting) =>
      accessibility.onChange(setting, (on) => take(setting, on)),
    );
    for (const setting of ['reduceMotion', 'reduceTransparency', 'highContrast'] as const) void ask(setting);
    return () => {
      observing = false;
      for (const remove of removals) remove();
    };
  }

  return {
    getSnapshot,
    subscribe(listener) {
      const remove = subscribe(listener);
      listening += 1;
      stop ??= observe();
      return () => {
        remove();
        listening -= 1;
        if (listening > 0) return;
        stop?.();
        stop = null;
      };
    },
  };
}
