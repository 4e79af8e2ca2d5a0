import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

export type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;

/** A browser's last scroll event comes late, when the page may be hidden already and says that it's at its top. */
export function isShown({ nativeEvent }: ScrollEvent): boolean {
  return nativeEvent.layoutMeasurement.height > 0;
}
