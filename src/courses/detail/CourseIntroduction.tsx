import { Text, View } from 'react-native';

import { yuanText } from '../../core/money';
import { isFilledText } from '../../core/text';
import { ContentCertification } from '../../social/badges/ContentCertification';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTypography } from '../../ui/tokens';
import type { CourseRecord } from '../course';

export function CourseIntroduction({ course }: { course: CourseRecord }) {
  const { title, description, ownerNickname, priceMinor } = course;
  const styles = useStyles();
  const price = priceMinor === 0 ? '免费课程' : `课程标价 ${yuanText(priceMinor)}`;
  return (
    <View style={styles.introduction}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <View style={styles.source}>
        <Text style={styles.facts}>{[ownerNickname, price].filter(isFilledText).join(' · ')}</Text>
        <ContentCertification subject={course} kind="course" />
      </View>
      {isFilledText(description) && <Text style={styles.description}>{description}</Text>}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  introduction: { paddingTop: 8 },
  title: { fontSize: 22, lineHeight: 32, fontWeight: '600', color: palette.text },
  source: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
  facts: { ...socialTypography.meta, flex: 1, color: palette.secondaryText },
  description: { ...socialTypography.body, lineHeight: 28, color: palette.text },
}));
