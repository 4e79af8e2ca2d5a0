const WIDTH = 420;
const GAP = 16;

/** Opens a page of the sandbox in a window beside the phone, and returns the function that closes it. */
export function showBeside(address: string, onClosed: () => void): () => void {
  const right = screenX + outerWidth + GAP;
  const left = right + WIDTH <= screen.availWidth ? right : screenX - GAP - WIDTH;
  const beside = window.open(address, address, `left=${left},top=${screenY},width=${WIDTH},height=760`);
  // No event tells that another window was closed.
  const watch = setInterval(() => {
    if (!beside?.closed) return;
    clearInterval(watch);
    onClosed();
  }, 200);
  return () => {
    clearInterval(watch);
    beside?.close();
  };
}
