import { useContext, useEffect, useRef } from 'react';
import { View } from 'react-native';

import { PageSightContext } from './pageSight';

/**
 * Stands above something that opens far from the button that opens it. The page scrolls here when the mark
 * appears, and again whenever `cue` changes. On a virtualised page it belongs into what is `keptAbove`: a row
 * appears again each time the member comes by.
 */
export function SightMark({ cue }: { cue: string | number }) {
  const sight = useContext(PageSightContext);
  const mark = useRef<View>(null);
  useEffect(() => sight?.show(mark), [sight, cue]);
  return <View ref={mark} collapsable={false} />;
}
