import { StyleSheet } from 'react-native';

import { spacing } from '../../../ui/tokens';

export const formStyles = StyleSheet.create({
  stack: { gap: spacing.sm },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  hidden: { display: 'none' },
});
