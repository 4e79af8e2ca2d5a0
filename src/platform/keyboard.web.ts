/*
 * Works out the keyboard from the height that the visual viewport has lost against the window.
 */
import type { Keyboard } from './ports';

/** The browser's own bars take less than that from the page. */
const lowestKeyboard = 120;

export const keyboard: Keyboard = {
  topEdge() {
    const { visualViewport: seen, innerHeight } = window;
    // The scale undoes a pinch zoom: 800 high at scale 2 shows 400, and 800 - 400 * 2 leaves 0, so
    // null.
    if (!seen || innerHeight - seen.height * seen.scale < lowestKeyboard) return null;
    return seen.offsetTop + seen.height;
  },
  dismiss() {
    document.querySelector<HTMLElement>('input:focus, textarea:focus')?.blur();
  },
  onChange(listener) {
    const seen = window.visualViewport;
    const report = () => listener(keyboard.topEdge());
    seen?.addEventListener('resize', report);
    // Scrolling moves `offsetTop`, and the edge with it, at an unchanged height.
    seen?.addEventListener('scroll', report);
    return () => {
      seen?.removeEventListener('resize', report);
      seen?.removeEventListener('scroll', report);
    };
  },
};
