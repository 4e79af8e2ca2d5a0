import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import { expect } from 'vitest';

import { setAppState } from '../../platform/appLifecycle.node';
import { pressDialogButton } from './pressDialogButton';

/**
 * Presses something, or what shows this text or is a button of this name, as soon as it takes a press, and lets
 * the screen act on it.
 */
export async function press(what: string | RegExp | HTMLElement): Promise<void> {
  const find = () => (what instanceof HTMLElement ? what : (screen.queryByText(what) ?? button(what)));
  await waitFor(() => expect(find().closest('[aria-disabled=true]')).toBeNull());
  await act(async () => fireEvent.click(find()));
}

let time = 0;

/** A finger on something, so long after the last one. All stands at the same place, unless a height is given. */
export function tap(what: string | RegExp | HTMLElement, pauseMs = 1000, clientY = 0): void {
  const click = new PointerEvent('click', { bubbles: true, pointerType: 'touch', clientY });
  Object.defineProperty(click, 'timeStamp', { value: (time += pauseMs) });
  act(() => void fireEvent(what instanceof HTMLElement ? what : button(what), click));
}

/** Writes into the field with this placeholder. */
export function type(placeholder: string, text: string): void {
  fireEvent.change(screen.getByPlaceholderText(placeholder), { target: { value: text } });
}

/** Writes into the field with this label. */
export function fill(label: string, text: string): void {
  fireEvent.change(screen.getByLabelText(label), { target: { value: text } });
}

/** Presses a button of the open dialog, and lets the screen act on it. */
export const answer = (text: string) => act(async () => pressDialogButton(text));

/** Looks at another app and comes back. The screen acts on each of the two steps. */
export async function leaveAndReturn(): Promise<void> {
  await act(async () => setAppState('background'));
  await act(async () => setAppState('active'));
}

/** Pulls the page down from its top, so that it's read again. */
export async function pullDown(): Promise<void> {
  const spinner = document.querySelector('[role=progressbar][aria-label=内容加载中]')!;
  await act(async () => {
    fireEvent.mouseDown(spinner, { clientY: 0 });
    fireEvent.mouseMove(window, { clientY: 300 });
    fireEvent.mouseUp(window);
  });
}

/** A search by role works out every button's styles, which is slow in jsdom: so it's held near the one that fits. */
export function button(name: string | RegExp): HTMLElement {
  const fits = (text: string) => (typeof name === 'string' ? text.trim() === name : name.test(text));
  const [only, ...others] = [...document.querySelectorAll('button, [role=button]')].filter((element) =>
    fits(element.getAttribute('aria-label') ?? element.textContent),
  );
  const around = others.length === 0 && only?.parentElement;
  return (around ? within(around) : screen).getByRole('button', { name });
}

export const isEnabled = (name: string | RegExp): boolean =>
  button(name).getAttribute('aria-disabled') !== 'true';

/** Whether a touch reaches the button. A press in a test asks nobody. */
export function takesTouches(name: string): boolean {
  let element: Element | null = button(name);
  while (element && getComputedStyle(element).pointerEvents !== 'none') element = element.parentElement;
  return !element;
}
