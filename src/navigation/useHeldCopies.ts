import { useEffect, useRef } from 'react';

import { discardCopy } from '../core/pickedCopies';

const never = () => false;

/**
 * Discards the picked files that a form holds no longer, unless a saved draft still names them. The question goes to
 * the draft that lay beside the file, since the form may have another by then: `isSaved` must tell how it is now.
 */
export function useHeldCopies(uris: readonly string[], isSaved: (uri: string) => boolean = never): void {
  const held = useRef(new Map<string, typeof isSaved>()).current;
  useEffect(() => {
    for (const uri of uris) held.set(uri, isSaved);
    release(held, uris);
  });
  useEffect(() => () => release(held, []), [held]);
}

function release(held: Map<string, (uri: string) => boolean>, stillHeld: readonly string[]): void {
  for (const [uri, isSaved] of held) {
    if (stillHeld.includes(uri) || isSaved(uri)) continue;
    held.delete(uri);
    void discardCopy(uri);
  }
}
