import { useEffect, useState } from 'react';
import { StyleSheet, type ViewStyle } from 'react-native';

import { socialTokens } from '../tokens';

const { sheetMs, stateMs } = socialTokens.motion;

/** Run by the browser itself, so that it never waits for what the page is busy with. */
export function useSheetMotion(expanded: boolean, reduceMotion: boolean) {
  const [fading, setFading] = useState(false);

  useEffect(() => {
    if (expanded) return setFading(true);
    const timer = setTimeout(() => setFading(false), stateMs);
    return () => clearTimeout(timer);
  }, [expanded]);

  if (reduceMotion) return { visible: expanded, motionStyle: null };
  return { visible: expanded || fading, motionStyle: expanded ? styles.opening : styles.closing };
}

const away = { opacity: 0, transform: 'translateY(-8px)' };
const once = { animationTimingFunction: 'ease-in-out', animationFillMode: 'both' };
const styles = StyleSheet.create({
  opening: { ...once, animationDuration: `${sheetMs}ms`, animationKeyframes: { from: away } } as ViewStyle,
  closing: { ...once, animationDuration: `${stateMs}ms`, animationKeyframes: { to: away } } as ViewStyle,
});
