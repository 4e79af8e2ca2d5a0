import type { ComponentPropsWithRef } from 'react';
import { View } from 'react-native';

/** A screen reader says what appears or changes in here. Any other view Android may merge into the one around it. */
export const Spoken = (props: ComponentPropsWithRef<typeof View>) => (
  <View aria-live="polite" collapsable={false} {...props} />
);
