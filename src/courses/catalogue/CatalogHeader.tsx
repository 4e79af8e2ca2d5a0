import type { ComponentProps } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';

import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { socialTokens } from '../../ui/tokens';

/** Stays at the top of a page, so that the way back is always in sight. */
export function CatalogHeader(props: ComponentProps<typeof AndroidSubpageHeader>) {
  // Some pages give their header the whole width, others only that of their text.
  const width = Math.min(useWindowDimensions().width, socialTokens.contentMaxWidth);
  return (
    <View style={[styles.header, { width }]}>
      <AndroidSubpageHeader {...props} />
    </View>
  );
}

const styles = StyleSheet.create({
  // Less room on the left, so that the back arrow itself lines up with the page's text.
  header: { alignSelf: 'center', paddingLeft: 4, paddingRight: 16 },
});
