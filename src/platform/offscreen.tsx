import { type ReactElement, useSyncExternalStore } from 'react';
import { View } from 'react-native';

import { createListeners } from './listeners';

let mounted: readonly ReactElement[] = [];
const changes = createListeners<void>();

function show(elements: readonly ReactElement[]): void {
  mounted = elements;
  changes.emit();
}

/** Mounts an unseen view, such as a web view, until the returned function is called. The element needs a key. */
export function mountOffscreen(element: ReactElement): () => void {
  show([...mounted, element]);
  return () => show(mounted.filter((other) => other !== element));
}

export function OffscreenHost() {
  const elements = useSyncExternalStore(changes.add, () => mounted);
  if (elements.length === 0) return null;
  return (
    <View
      aria-hidden
      style={{ position: 'absolute', width: 1, height: 1, opacity: 0, pointerEvents: 'none' }}
    >
      {elements}
    </View>
  );
}
