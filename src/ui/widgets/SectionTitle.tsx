import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';

export function SectionTitle({ children }: { children?: ReactNode }) {
  return (
    <Text maxFontSizeMultiplier={1.8} style={useSocialStyles().sectionTitle}>
      {children}
    </Text>
  );
}
