/*
 * Draws the poster section of the referral screen: a button that renders, then the finished
 * picture with save and share beneath it. State and work come from useReferralPoster: a press goes
 * to its act, and the poster, busy flag and message it returns decide what is drawn. The two lower
 * buttons appear only while a poster is held, which act requires for saving and sharing.
 */
import { Image, StyleSheet, useWindowDimensions, View } from 'react-native';

import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Button, Notice, Outcome, SectionTitle, SpacedButton } from '../../../ui/widgets';
import { referralPosterAvailable } from './posterBridge';
import { type IOSReferralPosterProps, useReferralPoster } from './useReferralPoster';

export function IOSReferralPoster(props: IOSReferralPosterProps) {
  const { focused } = useIOSRouteFocus();
  // At a font scale of exactly 1.3 the two buttons still share a row; at 1.35 they stack, so each
  // title gets the full width.
  const isStacked = useWindowDimensions().fontScale > 1.3;
  const { poster, busy, message, act } = useReferralPoster(props);
  const isAvailable = referralPosterAvailable();
  const disabled = busy || !isAvailable || !focused;
  const action = (kind: 'save' | 'share', title: string) => (
    <View style={[styles.action, !isStacked && styles.half]}>
      <Button title={title} variant="light" disabled={disabled} onPress={() => act(kind)} />
    </View>
  );
  return (
    <>
      <SectionTitle>邀请海报</SectionTitle>
      {!isAvailable && <Notice>当前安装包暂不支持邀请海报。</Notice>}
      {message !== '' && <Outcome>{message}</Outcome>}
      <SpacedButton title="生成邀请海报" variant="light" disabled={disabled} onPress={() => act('render')} />
      {poster && (
        <>
          <Image
            testID="personal-referral-poster"
            accessibilityLabel="本人的Zentrova邀请海报"
            source={{ uri: poster.uri }}
            resizeMode="contain"
            style={styles.poster}
          />
          <View testID="personal-referral-poster-actions" style={!isStacked && styles.row}>
            {action('save', '保存海报到相册')}
            {action('share', '分享邀请海报')}
          </View>
        </>
      )}
    </>
  );
}

/**
 * The 3:4 frame has the ratio of the 1080 by 1440 picture that posterBridge demands: 300 wide
 * gives 400 high.
 */
const styles = StyleSheet.create({
  poster: { width: '100%', aspectRatio: 3 / 4 },
  row: { flexDirection: 'row', gap: 10 },
  action: { minHeight: 48 },
  half: { flex: 1 },
});
