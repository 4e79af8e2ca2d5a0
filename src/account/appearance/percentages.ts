const STEP = 5;

/** What a screen reader is told of a slider, and what it can do with it. */
export const spokenSlider = (title: string, percent: number, disabled: boolean) =>
  ({
    accessible: true,
    role: 'slider',
    'aria-label': title,
    'aria-disabled': disabled,
    'aria-valuemin': 0,
    'aria-valuemax': 100,
    'aria-valuenow': percent,
    'aria-valuetext': `${percent}%`,
    accessibilityActions: [
      { name: 'increment', label: '增加' },
      { name: 'decrement', label: '减少' },
    ],
  }) as const;

/** Where a slider's track lies in the window. */
export interface Track {
  left: number;
  width: number;
}

const limited = (percent: number) => Math.min(100, Math.max(0, percent));

/** The value under a finger, also one that has slid past an end. */
export const percentAt = (x: number, { left, width }: Track): number =>
  limited(Math.round(((x - left) / Math.max(1, width)) * 100));

/** The value after a screen reader's action; null for an action that isn't a step. */
export function percentAfter(action: string, percent: number): number | null {
  if (action === 'increment') return limited(percent + STEP);
  return action === 'decrement' ? limited(percent - STEP) : null;
}
