import type { ComponentProps } from 'react';
import { View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidSubpageHeader } from '../../ui/pageChrome';

/** Stays at the top of a page, so that the way back is always in sight. */
export function CatalogHeader(props: ComponentProps<typeof AndroidSubpageHeader>) {
  return (
    <View style={useStyles().header}>
      <AndroidSubpageHeader {...props} />
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  // As wide as the page, so that nothing shows through that scrolls behind. The arrow stands at the text's edge.
  header: {
    marginHorizontal: -16,
    marginTop: -8,
    marginBottom: -4,
    paddingTop: 4,
    paddingLeft: 4,
    paddingRight: 16,
    backgroundColor: palette.background,
  },
}));
