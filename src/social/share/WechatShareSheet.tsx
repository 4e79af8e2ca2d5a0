import { useLayoutEffect, useRef, useState } from 'react';
import { Text, View } from 'react-native';

import { apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { createAndroidSecureUuid } from '../../core/secureIds';
import { systemClock } from '../../platform/clock';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Modal } from '../../ui/Modal';
import { Pressable } from '../../ui/Pressable';
import { interfaceFeedback, socialTokens, socialTypography } from '../../ui/tokens';
import { Button, Spoken } from '../../ui/widgets';
import { createWechatPublicShare, idleShare } from './createWechatPublicShare';
import { readCurrentPublicWechatCard } from './readCurrentPublicWechatCard';
import { optionalWechatSharePort } from './wechatSharePort';

export interface WechatShareSheetProps {
  target: { subjectType: string; subjectId: string };
  /** The session token, only for looking the item up in the public list. */
  token: string;
  webUrl: string | undefined;
  disabled?: boolean;
  onClose: () => void;
}

/** Lives as long as one share: whatever changes around it opens a new one. */
export function WechatShareSheet({ onClose, ...inputs }: WechatShareSheetProps) {
  const styles = useStyles();
  const [{ target, token, webUrl, disabled }] = useState(inputs);
  const [state, setState] = useState(idleShare);
  const share = useRef<ReturnType<typeof createWechatPublicShare> | null>(null);

  useLayoutEffect(() => {
    let shown = true;
    const isCurrent = () => shown && !disabled;
    const controller = createWechatPublicShare({
      port: optionalWechatSharePort(),
      loadCard: (signal) =>
        readCurrentPublicWechatCard({
          target,
          token,
          webUrl,
          signal,
          isCurrent,
          onSessionExpired: notifySessionExpiredFromExternal,
          request: apiRequest,
        }),
      newTransaction: createAndroidSecureUuid,
      isCurrent,
      onChange: setState,
      now: () => systemClock.now(),
      schedule(callback, ms) {
        const timer = systemClock.setTimeout(callback, ms);
        return () => systemClock.clearTimeout(timer);
      },
    });
    share.current = controller;
    return () => {
      shown = false;
      controller.dispose();
    };
  }, [target, token, webUrl, disabled]);

  const blocked = disabled || state.phase === 'checking' || state.phase === 'waiting';
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="fade"
      onRequestClose={onClose}
    >
      {/* Takes every press: a browser would hand it on to the card that the sheet was opened from. */}
      <Pressable accessible={false} tabIndex={-1} onPress={noPress} style={styles.page}>
        <View style={styles.card}>
          <Text role="heading" style={styles.title}>
            微信分享
          </Text>
          <Spoken>
            <Text style={styles.message}>{state.message}</Text>
          </Spoken>
          <Button title="微信好友" disabled={blocked} onPress={() => void share.current?.send('session')} />
          <Button title="朋友圈" disabled={blocked} onPress={() => void share.current?.send('timeline')} />
          <Button title="关闭" variant="light" onPress={onClose} />
        </View>
      </Pressable>
    </Modal>
  );
}

const noPress = () => {};

const useStyles = paletteStyles((palette) => ({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 24,
    backgroundColor: interfaceFeedback.overlayScrim,
  },
  card: {
    width: '100%',
    maxWidth: interfaceFeedback.toastMaxWidth,
    padding: 20,
    borderRadius: socialTokens.radius.sheet,
    borderWidth: 1,
    borderColor: palette.separator,
    backgroundColor: palette.background,
  },
  title: { ...socialTypography.sectionTitle, color: palette.text },
  message: { ...socialTypography.feedBody, marginTop: 8, marginBottom: 10, color: palette.secondaryText },
}));
