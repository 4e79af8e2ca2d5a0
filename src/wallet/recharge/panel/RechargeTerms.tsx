import { Text } from 'react-native';

import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Card } from '../../../ui/widgets';

/** What a member should know before buying diamonds. */
export function RechargeTerms({ sentences }: { sentences: readonly string[] }) {
  const styles = useStyles();
  return (
    <Card>
      <Text style={styles.title}>充值须知</Text>
      {sentences.map((sentence) => (
        <Text key={sentence} style={styles.sentence}>
          {sentence}
        </Text>
      ))}
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.author, color: palette.text },
  sentence: { ...socialTypography.meta, color: palette.secondaryText, marginTop: 6 },
}));
