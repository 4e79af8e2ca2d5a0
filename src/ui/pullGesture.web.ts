const slack = 8;

export interface PullListener {
  /** Points pulled down so far. */
  pulled(distance: number): void;
  released(): void;
}

/** Follows a finger or the mouse that drags the page down from its very top. */
export function followPull(page: HTMLElement, listener: PullListener): () => void {
  const scroller = page.firstElementChild as HTMLElement;
  // Otherwise a browser on a phone would load the whole app again.
  scroller.style.overscrollBehaviorY = 'contain';

  let start: { x: number; y: number } | null = null;
  let pulling = false;

  const pointOf = (event: MouseEvent | TouchEvent) => {
    const { clientX: x, clientY: y } = 'touches' in event ? event.touches[0]! : event;
    return { x, y };
  };
  const begin = (event: MouseEvent | TouchEvent) => {
    const writing = (event.target as Element).closest('input, textarea');
    start = scroller.scrollTop <= 0 && !writing ? pointOf(event) : null;
  };
  const move = (event: MouseEvent | TouchEvent) => {
    if (!start) return;
    const { x, y } = pointOf(event);
    const down = y - start.y;
    const aside = Math.abs(x - start.x);
    if (!pulling && (down < -slack || aside > Math.max(slack, down))) start = null;
    else if (pulling || down > slack) {
      pulling = true;
      getSelection()?.removeAllRanges();
      listener.pulled(Math.max(0, down));
    }
  };
  const end = (event: MouseEvent | TouchEvent) => {
    start = null;
    if (!pulling) return;
    pulling = false;
    if (event.type === 'mouseup') ignoreNextClick();
    listener.released();
  };

  const stop = new AbortController();
  const { signal } = stop;
  const passive = { passive: true, signal };
  page.addEventListener('touchstart', begin, passive);
  page.addEventListener('touchmove', move, passive);
  page.addEventListener('touchend', end, passive);
  page.addEventListener('touchcancel', end, passive);
  page.addEventListener('mousedown', begin, { signal });
  window.addEventListener('mousemove', move, { signal });
  window.addEventListener('mouseup', end, { signal });
  return () => stop.abort();
}

/** A mouse that pulled the page must not press what lies under it. */
function ignoreNextClick(): void {
  const stop = new AbortController();
  window.addEventListener('click', (event) => event.stopPropagation(), {
    capture: true,
    signal: stop.signal,
  });
  setTimeout(() => stop.abort());
}
