import { StyleSheet } from 'react-native';

import { Pressable } from '../Pressable';

/** Lies behind the sheet, but stands after it: the first thing in a modal gets the keyboard's focus. */
export const SheetBackdrop = ({ onClose }: { onClose: () => void }) => (
  <Pressable
    role="button"
    aria-label="关闭社群切换"
    onPress={onClose}
    style={StyleSheet.absoluteFill}
    testID="community-switcher-dismiss"
  />
);
