import { useEffect, useRef } from 'react';

import { discardCopy } from '../core/pickedCopies';
import { useLatest } from './useLatest';

const never = () => false;

/** Discards the picked files that a form holds no longer, unless a saved draft still names them. */
export function useHeldCopies(uris: readonly string[], isSaved: (uri: string) => boolean = never): void {
  const held = useRef(new Set<string>()).current;
  const release = useLatest((stillHeld: readonly string[]) => {
    for (const uri of held) {
      if (stillHeld.includes(uri) || isSaved(uri)) continue;
      held.delete(uri);
      void discardCopy(uri);
    }
  });
  useEffect(() => {
    for (const uri of uris) held.add(uri);
    release.current(uris);
  });
  useEffect(() => () => release.current([]), [release]);
}
