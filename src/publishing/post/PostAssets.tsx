import { memo } from 'react';
import { Image, ScrollView, View } from 'react-native';

import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { AndroidEditorButton, AndroidSemanticText } from '../../ui/pageChrome';
import { useDisplayUri } from '../../ui/useDisplayUri';
import type { PublishAsset } from '../drafts/localPublishDraft';
import type { PublishForm } from '../form/usePublishForm';
import { isImage } from './postFiles';

interface PostAssetsProps {
  assets: readonly PublishAsset[];
  disabled: boolean;
  change: PublishForm['change'];
}

/** The files chosen for a post. It isn't drawn again for a key pressed in the text. */
export const PostAssets = memo(function PostAssets({ assets, disabled, change }: PostAssetsProps) {
  const styles = useStyles();
  const keepSwipeAway = useAndroidGestureExclusion();
  const remove = (uri: string) => change((now) => ({ assets: now.assets.filter((one) => one.uri !== uri) }));
  if (assets.length === 0) return null;
  return (
    <View style={styles.assets}>
      {assets.some(isImage) && (
        <ScrollView
          horizontal
          keyboardShouldPersistTaps="handled"
          tabIndex={0}
          onTouchStart={keepSwipeAway}
          contentContainerStyle={styles.strip}
        >
          {assets.filter(isImage).map((image) => (
            <Thumbnail key={image.uri} {...image} />
          ))}
        </ScrollView>
      )}
      {assets
        .filter((asset) => !isImage(asset))
        .map(({ uri, fileName }) => (
          <AndroidSemanticText key={uri}>{`附件：${fileName}`}</AndroidSemanticText>
        ))}
      <View style={styles.removals}>
        {assets.map(({ uri, fileName }) => (
          <View key={uri} style={styles.removal}>
            <AndroidEditorButton
              title={`移除 ${fileName}`}
              variant="light"
              disabled={disabled}
              onPress={() => remove(uri)}
            />
          </View>
        ))}
      </View>
    </View>
  );
});

export function Thumbnail({ uri, fileName }: PublishAsset) {
  const styles = useStyles();
  const shownUri = useDisplayUri(uri);
  if (shownUri === undefined) return <View style={styles.thumbnail} />;
  return <Image source={{ uri: shownUri }} accessibilityLabel={fileName} style={styles.thumbnail} />;
}

const useStyles = paletteStyles((palette) => ({
  assets: { gap: 8, marginVertical: 8 },
  strip: { gap: 8 },
  thumbnail: { width: 84, height: 84, borderRadius: 10, backgroundColor: palette.raised },
  removals: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10 },
  removal: { flexGrow: 1, flexBasis: 150 },
}));
