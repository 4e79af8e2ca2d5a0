import { useCallback, useState } from 'react';
import { Image, Text, View } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidEditorButton } from '../../ui/pageChrome';
import { useDisplayUri } from '../../ui/useDisplayUri';
import { Spoken } from '../../ui/widgets';

export interface PreviewImage {
  uri: string;
  fileName: string;
}

/** Each attempt is a picture of its own, so that late events of an earlier one reach nothing. */
export function AndroidPublishPreviewImage(image: PreviewImage) {
  const [attempt, setAttempt] = useState(0);
  return <Attempt key={attempt} {...image} onRetry={() => setAttempt(attempt + 1)} />;
}

function Attempt({ uri, fileName, onRetry }: PreviewImage & { onRetry: () => void }) {
  const styles = useStyles();
  const shownUri = useDisplayUri(uri);
  const [isLoaded, setLoaded] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  // The browser's picture loads again whenever these change.
  const onLoad = useCallback(() => setLoaded(true), []);
  const onError = useCallback(() => setFailed(true), []);

  if (hasFailed) {
    return (
      <View style={styles.place}>
        <Spoken>
          <Text style={styles.status}>图片暂时无法预览，请检查文件或网络后重试</Text>
        </Spoken>
        <AndroidEditorButton title={`重试预览：${fileName}`} variant="light" onPress={onRetry} />
      </View>
    );
  }
  return (
    <View style={styles.place}>
      {shownUri !== undefined && (
        <Image
          source={{ uri: shownUri }}
          accessibilityLabel={fileName}
          resizeMode="contain"
          onLoad={onLoad}
          onError={onError}
          style={styles.picture}
        />
      )}
      {!isLoaded && (
        <Spoken>
          <Text style={styles.status}>图片加载中…</Text>
        </Spoken>
      )}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  place: { gap: 8 },
  picture: { width: '100%', aspectRatio: 1.5 },
  status: { fontSize: 14, lineHeight: 21, color: palette.secondaryText },
}));
