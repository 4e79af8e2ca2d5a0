import { Image, StyleSheet, View } from 'react-native';

import { apiRequest } from '../../../core/api';
import { validatedLessonDownloadUrl } from '../../../core/downloadUrl';
import { useController } from '../../../core/useController';
import { useHeldCopies } from '../../../navigation/useHeldCopies';
import { useLatest } from '../../../navigation/useLatest';
import { AndroidEditorButton, AndroidSemanticText } from '../../../ui/pageChrome';
import { spacing } from '../../../ui/tokens';
import { Outcome } from '../../../ui/widgets';
import { createPosterChooser, type PosterContext, type PosterOwner } from './createPosterChooser';

export interface AndroidActivityPosterChooserProps extends PosterContext, PosterOwner {
  /** Another one starts the chooser afresh, without the file that waits. */
  scopeKey: string;
  value: string;
}

function shownAddress(posterUrl: string, token: string): string | null {
  try {
    return validatedLessonDownloadUrl(posterUrl, token);
  } catch {
    return null;
  }
}

export function AndroidActivityPosterChooser(props: AndroidActivityPosterChooserProps) {
  const { accountId, token, communityId, scopeKey, value, disabled } = props;
  const owner = useLatest(props);
  const [{ busy, picked, message, uploaded }, chooser] = useController(
    () => createPosterChooser({ accountId, token, communityId }, apiRequest, () => owner.current),
    [accountId, token, communityId, scopeKey],
  );
  useHeldCopies(picked ? [picked.uri] : []);
  const uri = shownAddress(value, token);
  const pickTitle = value ? '更换海报' : '选择海报';
  const idleTitle = picked ? '继续上传海报' : pickTitle;
  return (
    <View style={styles.chooser}>
      <AndroidSemanticText style={styles.title}>活动海报（可选）</AndroidSemanticText>
      {uri !== null && (
        <Image
          accessibilityLabel="活动海报预览"
          source={{ uri }}
          resizeMode="contain"
          style={styles.poster}
        />
      )}
      <AndroidEditorButton
        title={busy ? '海报上传中…' : idleTitle}
        variant="light"
        disabled={disabled || busy}
        onPress={() => void chooser.choose()}
      />
      {(value !== '' || picked) && (
        <AndroidEditorButton
          title="移除海报"
          variant="light"
          disabled={disabled || busy}
          onPress={() => chooser.remove()}
        />
      )}
      {message !== '' && (
        <Outcome inPlace danger>
          {message}
        </Outcome>
      )}
      {value !== '' && value === uploaded && <Outcome inPlace>海报已上传，保存或发布后生效</Outcome>}
    </View>
  );
}

const styles = StyleSheet.create({
  chooser: { gap: spacing.sm, marginBottom: spacing.sm },
  title: { fontWeight: '600' },
  poster: { width: '100%', height: 160 },
});
