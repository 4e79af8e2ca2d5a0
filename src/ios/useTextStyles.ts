/*
 * Merges the theme's typography entries with its colours into ready style objects.
 */
import { useMemo } from 'react';

import { useIOSDesign } from '../ui/ios/design';

/** The theme's kinds of text, each in its usual colour. */
export function useTextStyles() {
  const { colors, typography } = useIOSDesign().theme;
  // Memoised so the styles keep their identity until `colors` or `typography` changes. `accent`
  // has no typography of its own: it's the footnote in another colour.
  return useMemo(
    () => ({
      largeTitle: { ...typography.largeTitle, color: colors.text },
      headline: { ...typography.headline, color: colors.text },
      body: { ...typography.body, color: colors.text },
      callout: { ...typography.callout, color: colors.text },
      footnote: { ...typography.footnote, color: colors.secondaryText },
      accent: { ...typography.footnote, color: colors.accent },
    }),
    [colors, typography],
  );
}
