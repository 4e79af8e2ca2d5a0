let openPickers = 0;

export const isPicking = (): boolean => openPickers > 0;

/**
 * Android sends the app to the background while a picker is open. That trip ends no lease, neither of the part
 * that picks nor of the screen around it.
 */
export async function whilePicking<T>(pick: () => Promise<T>): Promise<T> {
  openPickers += 1;
  try {
    return await pick();
  } finally {
    openPickers -= 1;
  }
}
