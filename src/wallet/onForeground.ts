import { appLifecycle } from '../platform/appLifecycle';

/** Calls the listener at every return to the app. */
export function onForeground(listener: () => void): () => void {
  return appLifecycle.onState((state) => {
    if (state === 'active') listener();
  });
}
