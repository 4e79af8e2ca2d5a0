import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { paletteStyles } from '../appearance/paletteStyles';
import { socialTypography } from '../tokens';

interface TextLineProps {
  kind?: 'title' | 'label' | 'body' | 'hint';
  selectable?: boolean;
  children: ReactNode;
}

export function TextLine({ kind = 'body', ...text }: TextLineProps) {
  return <Text {...text} style={useStyles()[kind]} />;
}

const useStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.sectionTitle, color: palette.text, marginBottom: 4 },
  label: { ...socialTypography.author, color: palette.text, marginTop: 8, marginBottom: 4 },
  body: { ...socialTypography.feedBody, color: palette.text },
  hint: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 4 },
}));
