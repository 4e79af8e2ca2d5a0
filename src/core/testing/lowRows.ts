import { afterEach, beforeEach, vi } from 'vitest';

/** For a test file about long pages: jsdom lays nothing out, and with rows this low it draws them all. */
export function drawLowRows(): void {
  beforeEach(() => {
    const height = vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get');
    height.mockImplementation(function (this: HTMLElement) {
      return this.dataset.testid === 'virtualized-screen' ? 844 : 20;
    });
  });
  afterEach(() => void vi.restoreAllMocks());
}
