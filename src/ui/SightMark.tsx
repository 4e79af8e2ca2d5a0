import { createContext, useContext, useEffect, useRef } from 'react';
import { View } from 'react-native';

/** Scrolls the page to one of its views. A virtualised page offers it only to what is `keptAbove`. */
export const ScrollToViewContext = createContext<((view: View) => void) | null>(null);

/**
 * Stands above something that opens far from the button that opens it. The page scrolls here when the mark
 * appears, and again whenever `cue` changes.
 */
export function SightMark({ cue }: { cue: string | number }) {
  const scrollToView = useContext(ScrollToViewContext);
  const mark = useRef<View>(null);
  useEffect(() => {
    // The page can't scroll to its new end before it has grown.
    const frame = requestAnimationFrame(() => mark.current && scrollToView?.(mark.current));
    return () => cancelAnimationFrame(frame);
  }, [scrollToView, cue]);
  return <View ref={mark} collapsable={false} />;
}
