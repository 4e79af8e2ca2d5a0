import { act, fireEvent, screen } from '@testing-library/react';
import { vi } from 'vitest';

import { answer } from '../../core/testing/hands';
import { LOOK_MS } from '../useSeen';

/**
 * Presses something on a page that is scrolled down by 900, with this sentence far above its window, and answers how
 * far down the page is once the sentence has come.
 */
export async function pressFarBelow(name: string, sentence: string, yes?: string): Promise<number> {
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(function (this: HTMLElement) {
    return new DOMRect(0, this.textContent === sentence ? -600 : 0, 390, 40);
  });
  const pressed = screen.getAllByText(name).at(-1)!;
  let scroller = pressed.parentElement!;
  while (getComputedStyle(scroller).overflowY !== 'auto') scroller = scroller.parentElement!;
  scroller.scrollTop = 900;
  fireEvent.scroll(scroller);
  fireEvent.mouseDown(pressed);
  fireEvent.mouseUp(pressed);
  // At once, before the list takes away the rows that the page has left behind.
  await act(async () => fireEvent.click(pressed));
  if (yes) await answer(yes);
  await screen.findAllByText(sentence);
  await act(() => new Promise((resolve) => setTimeout(resolve, LOOK_MS + 100)));
  return scroller.scrollTop;
}
