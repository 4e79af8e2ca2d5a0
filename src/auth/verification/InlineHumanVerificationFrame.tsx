import { useEffect, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, Text, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { useLatest } from '../../navigation/useLatest';
import { systemClock } from '../../platform/clock';
import { WebFrame } from '../../platform/webFrame';
import { LOCKED_WEB_FRAME, type WebFrameHandle } from '../../platform/webFrameProps';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { useResolvedAppearance } from '../../ui/appearance/useAndroidAppearance';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Spoken } from '../../ui/widgets';
import { NEW_ATTEMPT, startVerificationAttempt, type VerificationAttempt } from './verificationAttempt';
import { resolveAndroidHumanVerificationRequest, type HumanVerificationRequest } from './verificationRequest';
import { findVerificationSolver } from './verificationSolver';

export interface InlineHumanVerificationFrameProps {
  visible: boolean;
  verificationUrl: string;
  bridgeOrigin: string;
  /** A notice for the gate, as JSON text, with the address of the page that it comes from. */
  onBridgeMessage: (notice: string, sourceUrl: string) => void;
}

/** Runs the verification page inside a form, and runs it anew when the user asks for that. */
export function InlineHumanVerificationFrame(props: InlineHumanVerificationFrameProps) {
  const { visible, verificationUrl, bridgeOrigin, onBridgeMessage } = props;
  const [reloads, setReloads] = useState(0);
  const request = useMemo(
    () => resolveAndroidHumanVerificationRequest(verificationUrl, bridgeOrigin),
    [verificationUrl, bridgeOrigin],
  );
  if (!visible || !verificationUrl || !bridgeOrigin) return null;
  const solving = findVerificationSolver() ? 'phone' : 'page';
  return (
    <Attempt
      key={`${verificationUrl}:${reloads}:${solving}`}
      request={request}
      sessionKey={`${request?.nonce}:${reloads}`}
      onNotice={onBridgeMessage}
      onRetry={() => setReloads(reloads + 1)}
    />
  );
}

interface AttemptProps {
  request: HumanVerificationRequest | null;
  sessionKey: string;
  onNotice: InlineHumanVerificationFrameProps['onBridgeMessage'];
  onRetry: () => void;
}

/** One attempt from its start to its end; nothing of it reaches the next one. */
function Attempt({ request, sessionKey, onNotice, onRetry }: AttemptProps) {
  const styles = useStyles();
  const { dark, palette } = useResolvedAppearance();
  const [view, setView] = useState(NEW_ATTEMPT);
  const attempt = useRef<VerificationAttempt>(null);
  const page = useRef<WebFrameHandle>(null);
  const colours = dark ? { background: palette.background, text: palette.secondaryText } : undefined;
  const latest = useLatest({ onNotice, colours });

  useEffect(() => {
    attempt.current = startVerificationAttempt({
      request,
      sessionKey,
      solver: findVerificationSolver(),
      apiRequest,
      clock: systemClock,
      colours: latest.current.colours,
      runInPage: (script) => page.current?.injectJavaScript(script),
      onView: setView,
      onNotice: (notice, sourceUrl) => latest.current.onNotice(notice, sourceUrl),
    });
    return attempt.current.end;
  }, [request, sessionKey, latest]);

  return (
    <Spoken
      role="group"
      aria-label="ZTV 智能验证"
      accessibilityValue={{ text: view.status === 'error' ? UNFINISHED : undefined }}
      style={styles.frame}
    >
      {view.status === 'error' ? (
        <View style={styles.failure}>
          <View style={styles.failureText}>
            <Text style={styles.failureTitle}>{UNFINISHED}</Text>
            <Text style={styles.errorCode}>错误码：{view.errorCode}</Text>
          </View>
          <Pressable role="button" aria-label="重新加载验证" onPress={onRetry} style={styles.retry}>
            <Text style={styles.retryText}>重试</Text>
          </Pressable>
        </View>
      ) : (
        <View style={styles.strip}>
          {request && view.document ? (
            <View style={[styles.fill, styles.untouchable]}>
              <WebFrame
                ref={page}
                html={view.document}
                baseUrl={request.baseUrl}
                settings={LOCKED_WEB_FRAME}
                allowNavigation={(url) => attempt.current?.allowsNavigation(url) ?? false}
                onMessage={(message) => attempt.current?.receiveMessage(message)}
                onLoadError={() => attempt.current?.loadFailed()}
                onHttpError={(error) => attempt.current?.httpFailed(error)}
                onProcessGone={() => attempt.current?.processGone()}
              />
            </View>
          ) : null}
          {view.status === 'loading' ? (
            <View style={[styles.fill, styles.overlay]}>
              <ActivityIndicator color={styles.overlayText.color} />
              <Text maxFontSizeMultiplier={1.6} style={styles.overlayText}>
                正在加载 ZTV 智能验证…
              </Text>
            </View>
          ) : null}
        </View>
      )}
    </Spoken>
  );
}

const UNFINISHED = '安全验证未完成，请重试';
const STRIP_HEIGHT = 72;

const useStyles = paletteStyles((palette) => ({
  frame: {
    minHeight: STRIP_HEIGHT,
    borderWidth: 1,
    borderColor: palette.separator,
    borderRadius: socialTokens.radius.control,
    overflow: 'hidden',
    backgroundColor: palette.background,
  },
  strip: { height: STRIP_HEIGHT },
  fill: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0 },
  untouchable: { pointerEvents: 'none' },
  overlay: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: socialTokens.spacing.sm,
    paddingHorizontal: socialTokens.spacing.md,
    backgroundColor: palette.background,
  },
  overlayText: { ...socialTypography.meta, flexShrink: 1, color: palette.secondaryText },
  failure: {
    minHeight: STRIP_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: socialTokens.spacing.md,
    padding: socialTokens.spacing.md,
  },
  failureText: { flex: 1 },
  failureTitle: { ...socialTypography.label, color: palette.text },
  errorCode: { ...socialTypography.counter, color: palette.secondaryText },
  retry: {
    minWidth: socialTokens.touchTarget.android,
    minHeight: socialTokens.touchTarget.android,
    alignItems: 'center',
    justifyContent: 'center',
  },
  retryText: { ...socialTypography.button, color: palette.link },
}));
