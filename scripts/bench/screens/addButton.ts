import type { JSHandle, Page } from 'playwright-core';

/** A way from one screen to another. It lives in the page. */
export interface Move {
  to: string;
  begin(): void;
  isShown(): boolean;
}

/**
 * Puts a button into the page's corner. The function that it answers taps it to begin a move, and gives the
 * milliseconds from the tap until the frame that shows the move's end has been drawn.
 */
export async function addButton(page: Page) {
  const button = await page.evaluateHandle(() => {
    const element = document.body.appendChild(document.createElement('button'));
    element.style.cssText = 'position: fixed; top: 0; left: 0; width: 9px; height: 9px; z-index: 99999';
    return element;
  });

  return async function tap(handle: JSHandle<Move>): Promise<number> {
    const watch = await button.evaluateHandle(
      (element, move) => ({
        shown: new Promise<number>((resolve, reject) => {
          element.onclick = async ({ timeStamp }) => {
            move.begin();
            while (performance.now() - timeStamp < 10_000) {
              await new Promise(requestAnimationFrame);
              if (move.isShown()) return setTimeout(() => resolve(performance.now() - timeStamp));
            }
            return reject(new Error(`'${move.to}' didn't open.`));
          };
        }),
      }),
      handle,
    );
    await page.mouse.click(4, 4);
    const time = await watch.evaluate(({ shown }) => shown);
    await Promise.all([watch.dispose(), handle.dispose()]);
    return time;
  };
}
