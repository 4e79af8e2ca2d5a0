import { appLifecycle } from './appLifecycle';

/** A phone that hasn't reported a state yet has just been started by someone. */
export const isInForeground = (): boolean => (appLifecycle.state() ?? 'active') === 'active';

export async function untilForeground(): Promise<void> {
  if (isInForeground()) return;
  await new Promise<void>((resolve) => {
    const stop = onForeground(() => {
      stop();
      resolve();
    });
  });
}

/** Calls the listener at every return to the app. */
export function onForeground(listener: () => void): () => void {
  return appLifecycle.onState((state) => {
    if (state === 'active') listener();
  });
}
