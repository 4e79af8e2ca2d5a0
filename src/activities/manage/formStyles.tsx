import { StyleSheet } from 'react-native';

import { spacing } from '../../ui/tokens';

export const formStyles = StyleSheet.create({
  stack: { gap: spacing.sm },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', columnGap: spacing.sm },
  // A section title brings its own space above it.
  titledCard: { gap: spacing.sm, paddingTop: 0 },
  hidden: { display: 'none' },
});
