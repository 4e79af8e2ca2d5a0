import { cleanup, configure, getConfig } from '@testing-library/react';
import { afterAll, afterEach } from 'vitest';

// jsdom lays nothing out; virtual lists draw more than their first rows only when elements have a size.
class SizedResizeObserver implements ResizeObserver {
  constructor(private readonly callback: ResizeObserverCallback) {}
  observe(target: Element): void {
    const contentRect = target.getBoundingClientRect();
    queueMicrotask(() => this.callback([{ target, contentRect } as ResizeObserverEntry], this));
  }
  unobserve(): void {}
  disconnect(): void {}
}
globalThis.ResizeObserver ??= SizedResizeObserver;

const size = { offsetWidth: 390, offsetHeight: 844, clientWidth: 390, clientHeight: 844 };
for (const [name, value] of Object.entries(size)) {
  Object.defineProperty(HTMLElement.prototype, name, { configurable: true, get: () => value });
}

// Each file has a document of its own, and this note that touches are being followed is from the last one.
Reflect.deleteProperty(window, '__reactResponderSystemActive');

const { asyncWrapper } = getConfig();

configure({
  // A button takes up its new state in an effect. On a busy machine that comes after the button is found, and
  // a press between the two does nothing.
  async asyncWrapper(find) {
    const found = await asyncWrapper(find);
    await new Promise(setImmediate);
    return found;
  },
  // Only a failing test waits so long, and a busy machine needs it.
  asyncUtilTimeout: 5000,
  getElementError,
});
afterAll(() => configure({ asyncWrapper }));

/** What a person would see says more than the whole tree. */
function getElementError(message: string | null, container: Element): Error {
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  const seen: string[] = [];
  while (texts.nextNode()) seen.push(texts.currentNode.textContent ?? '');
  const error = new Error(`${message?.split('\n')[0]}\nOn the screen: ${seen.join(' | ')}`);
  Error.captureStackTrace(error, getElementError);
  return error;
}

afterEach(cleanup);
