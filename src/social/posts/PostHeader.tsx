import { View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Notice } from '../../ui/widgets';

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
        <AndroidSubpageHeader title="图文" backLabel="返回" onBack={onBack} />
      </View>
      <View aria-live="polite" style={(info || loadError) && styles.notices}>
        {info !== '' && <Notice>{info}</Notice>}
        {loadError !== '' && <Notice danger>{loadError}</Notice>}
      </View>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  header: { paddingHorizontal: 16, backgroundColor: palette.background },
  // The arrow stands at the edge of the text below, not its button.
  title: { marginLeft: -12 },
  notices: { marginTop: -10, marginBottom: -4 },
}));
