/** The phone's rule for a press: the newest listener is asked first, until one has handled it. */
export function createBackListeners() {
  let entries: (() => boolean)[] = [];
  return {
    onPress(listener: () => boolean): () => void {
      const entry = () => listener();
      entries = [entry, ...entries];
      return () => {
        entries = entries.filter((other) => other !== entry);
      };
    },
    press: () => entries.some((entry) => entry()),
  };
}
