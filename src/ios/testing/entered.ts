interface Page {
  getSnapshot: () => { busy: boolean; loaded: boolean; message: string };
  subscribe: (listener: () => void) => () => void;
  open: () => () => void;
}

/** Opens an earnings page as its screen would, and waits until it has loaded or says why not. */
export async function entered<Entered extends Page>(page: Entered): Promise<Entered> {
  page.open();
  await new Promise<void>((resolve) => {
    page.subscribe(() => {
      const { busy, loaded, message } = page.getSnapshot();
      if (!busy && (loaded || message)) resolve();
    });
  });
  return page;
}
