interface Page {
  getSnapshot: () => { busy: boolean; loaded: boolean; message: string };
  subscribe: (listener: () => void) => () => void;
  enter: (isCurrent: () => boolean) => () => void;
}

/** Enters an earnings page as its screen would, and waits until it has loaded or says why not. */
export async function entered<Entered extends Page>(page: Entered): Promise<Entered> {
  page.enter(() => true);
  await new Promise<void>((resolve) => {
    page.subscribe(() => {
      const { busy, loaded, message } = page.getSnapshot();
      if (!busy && (loaded || message)) resolve();
    });
  });
  return page;
}
