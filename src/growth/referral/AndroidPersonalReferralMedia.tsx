import { StyleSheet, Text, View } from 'react-native';

import { WebFrame } from '../../platform/webFrame';
import { LOCKED_WEB_FRAME } from '../../platform/webFrameProps';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Spoken } from '../../ui/widgets';
import { AndroidPersonalAction, personalReferralLayout as layout } from './AndroidPersonalAction';
import { type ReferralMediaOptions, useReferralMedia } from './useReferralMedia';

/** A member's referral code, link and poster, ready to be passed on. */
export function AndroidPersonalReferralMedia(props: ReferralMediaOptions) {
  const { displayName, referralCode, referralUrl } = props.profile;
  const styles = useRecordStyles();
  const media = useReferralMedia(props);
  const { busy, hasImage } = media;
  const { canCopy, canSave, canShareImage } = media.native;
  return (
    <View style={layout.block}>
      <Text style={styles.title}>{displayName}</Text>
      <Text
        selectable
        aria-label="个人推广码"
        accessibilityValue={{ text: referralCode }}
        style={styles.name}
      >
        {referralCode}
      </Text>
      <Text
        selectable
        aria-label="个人邀请链接"
        accessibilityValue={{ text: referralUrl }}
        style={styles.meta}
      >
        {referralUrl}
      </Text>
      {!canCopy && <Text style={styles.meta}>当前版本暂不支持一键复制，可长按链接复制</Text>}
      <View style={layout.actions} testID="personal-copy-actions">
        <AndroidPersonalAction
          label="复制推广码"
          text="复制码"
          disabled={busy || !canCopy}
          onPress={media.copyCode}
        />
        <AndroidPersonalAction
          label="复制邀请链接"
          text="复制链接"
          disabled={busy || !canCopy}
          onPress={media.copyLink}
        />
        <AndroidPersonalAction
          label="分享邀请链接"
          text="分享链接"
          disabled={busy}
          onPress={media.shareLink}
        />
      </View>

      {media.posterPage ? (
        <View style={layout.posterFrame} testID="personal-poster-frame">
          <View aria-hidden style={preview.page} testID="personal-referral-poster">
            <WebFrame
              html={media.posterPage}
              baseUrl={referralUrl}
              settings={LOCKED_WEB_FRAME}
              allowNavigation={(url) => url === referralUrl}
              onMessage={media.onPosterMessage}
              onLoadError={media.onPosterFailure}
              onHttpError={media.onPosterFailure}
              onProcessGone={media.onPosterFailure}
            />
          </View>
        </View>
      ) : (
        <Text style={[styles.meta, layout.centred]}>当前设备无法安全生成海报</Text>
      )}
      <View style={layout.actions} testID="personal-poster-actions">
        <AndroidPersonalAction
          label="保存海报到相册"
          text="保存海报"
          disabled={busy || !canSave || !hasImage}
          onPress={media.savePoster}
        />
        <AndroidPersonalAction
          label="分享海报"
          disabled={busy || !canShareImage || !hasImage}
          onPress={media.sharePoster}
        />
      </View>
      {!canShareImage && <Text style={styles.meta}>当前版本暂不支持分享海报，可保存到相册或分享链接</Text>}
      {!canSave && <Text style={styles.meta}>当前版本暂不支持保存海报到相册</Text>}
      {media.message !== '' && (
        <Spoken>
          <Text style={styles.body}>{media.message}</Text>
        </Spoken>
      )}
    </View>
  );
}

// A swipe over the poster scrolls the page.
const preview = StyleSheet.create({ page: { flex: 1, pointerEvents: 'none' } });
