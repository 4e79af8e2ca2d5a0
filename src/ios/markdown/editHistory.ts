import { clampSelection, type MarkdownEdit } from './applyMarkdownFormat';

const MAX_STEPS = 20;

/** A text with its selection, and the states before and after it, newest last. */
export interface EditHistory {
  now: MarkdownEdit;
  undo: MarkdownEdit[];
  redo: MarkdownEdit[];
}

const pushed = (steps: MarkdownEdit[], step: MarkdownEdit) => [...steps, step].slice(-MAX_STEPS);

export const historyOf = (value: string): EditHistory => ({
  now: { value, selection: { start: value.length, end: value.length } },
  undo: [],
  redo: [],
});

/** Moving the selection alone is no step. */
export function edited(history: EditHistory, { value, selection }: MarkdownEdit): EditHistory {
  const now = { value, selection: clampSelection(value, selection) };
  if (value === history.now.value) return { ...history, now };
  return { now, undo: pushed(history.undo, history.now), redo: [] };
}

export function stepped(history: EditHistory, way: 'undo' | 'redo'): EditHistory {
  const now = history[way].at(-1);
  const back = way === 'undo' ? 'redo' : 'undo';
  if (!now) return history;
  return { ...history, now, [way]: history[way].slice(0, -1), [back]: pushed(history[back], history.now) };
}
