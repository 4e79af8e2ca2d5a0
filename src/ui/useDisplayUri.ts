import { useEffect, useState } from 'react';

import { files } from '../platform/files';
import { isLocalUri } from '../platform/localUri';

/** The address to give an `Image` for a picture that may be a file on the phone; undefined until it's known. */
export function useDisplayUri(uri: string | undefined): string | undefined {
  const [found, setFound] = useState<{ uri: string; shown: string }>();
  const isLocal = uri !== undefined && isLocalUri(uri);
  useEffect(() => {
    if (!isLocal) return;
    let current = true;
    void files
      .displayUri(uri)
      .catch(() => uri)
      .then((shown) => current && setFound({ uri, shown }));
    return () => {
      current = false;
    };
  }, [uri, isLocal]);
  if (!isLocal) return uri;
  return found?.uri === uri ? found.shown : undefined;
}
