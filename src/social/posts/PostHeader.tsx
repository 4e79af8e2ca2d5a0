import { Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Notice, Spoken } from '../../ui/widgets';

export interface PostHeaderProps {
  info: string;
  loadError: string;
  onBack: () => void;
}

/** Stays in sight while the page scrolls: the outcome of an action must be seen wherever the member is. */
export function PostHeader({ info, loadError, onBack }: PostHeaderProps) {
  const styles = useStyles();
  return (
    <View style={styles.header}>
      <View style={styles.title}>
        <View style={styles.name}>
          <AndroidSubpageHeader title="图文" backLabel="返回" onBack={onBack} />
        </View>
        {/* Beside the title, where it doesn't push the page from under the member's finger. */}
        <Spoken style={styles.infoPlace}>
          {info !== '' && (
            <Text maxFontSizeMultiplier={2} style={styles.info}>
              {info}
            </Text>
          )}
        </Spoken>
      </View>
      <Spoken style={loadError !== '' && styles.notices}>
        {loadError !== '' && <Notice danger>{loadError}</Notice>}
      </Spoken>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  header: { paddingHorizontal: 16, backgroundColor: palette.background },
  // The arrow stands at the edge of the text below, not its button.
  title: { marginLeft: -12, flexDirection: 'row', alignItems: 'center' },
  name: { flex: 1 },
  infoPlace: { maxWidth: '55%', alignItems: 'flex-end' },
  info: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 8,
    fontSize: 13,
    lineHeight: 18,
    color: palette.text,
    backgroundColor: palette.accentSurface,
  },
  notices: { marginTop: -10, marginBottom: -4 },
}));
