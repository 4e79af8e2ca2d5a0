import { Appearance } from 'react-native';

import type { ColourScheme } from './ports';

export const colourScheme: ColourScheme = {
  current: () => (Appearance.getColorScheme() === 'dark' ? 'dark' : 'light'),
  onChange(listener) {
    const subscription = Appearance.addChangeListener(() => listener());
    return () => subscription.remove();
  },
  override: (scheme) => Appearance.setColorScheme(scheme),
};
