/*
 * Shows the private player's page in a web view, covered by a loading text until the page is ready
 * and replaced by a notice with a reload button once it fails. The outer component only works out
 * a key; the inner one is mounted anew for each key and holds a single player attempt. Messages
 * and load failures go from the web view to that attempt, while commands travel the other way as
 * injected scripts. A failed attempt never recovers, so reloading means a new key and with it a
 * new attempt.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { Text, View } from 'react-native';

import { useViewState } from '../../../core/useController';
import { useLatest } from '../../../navigation/useLatest';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { WebFrame } from '../../../platform/webFrame';
import {
  LOCKED_WEB_FRAME,
  type WebFrameHandle,
  type WebFrameSettings,
} from '../../../platform/webFrameProps';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, Spoken } from '../../../ui/widgets';
import { createPlayerAttempt, type PageMaker, type PlayerFrameEvents } from './createPlayerAttempt';
import type { PrivatePlayerSession } from './playerSession';

/** All that the frames of the two presentations differ in. */
export interface PlayerFrameKind extends PageMaker {
  label: string;
  loadingText: string;
  errorTitle: string;
  /**
   * Gets the code of the failure, so a presentation may word its advice by the cause.
   */
  errorText: (code: string) => string;
  reloadTitle: string;
}

interface PlayerFrameProps extends PlayerFrameEvents {
  kind: PlayerFrameKind;
  session: PrivatePlayerSession;
}

/**
 * The locked settings are spread first, so the entries below override them and whatever isn't
 * named here stays as locked.
 */
const SETTINGS: WebFrameSettings = {
  ...LOCKED_WEB_FRAME,
  domStorageEnabled: true,
  allowsInlineMediaPlayback: true,
  allowsFullscreenVideo: true,
  allowsProtectedMedia: true,
  mediaPlaybackRequiresUserAction: true,
  limitsNavigationsToAppBoundDomains: false,
  androidLayerType: 'hardware',
  setBuiltInZoomControls: false,
  setDisplayZoomControls: false,
};

/** The private player's page in a locked web view. Another session, or a reload, gets another page. */
export function PlayerFrame(props: PlayerFrameProps) {
  const [reloads, setReloads] = useState(0);
  // Either half can change the key: another session changes the first, and a reload turns ':0'
  // into ':1'.
  const key = `${useOpaqueRenderKey(props.session)}:${reloads}`;
  return <Attempt key={key} {...props} onReload={() => setReloads(reloads + 1)} />;
}

function Attempt({ kind, session, onReload, ...events }: PlayerFrameProps & { onReload: () => void }) {
  // The attempt outlives single renders, so it reads the handlers through this and calls those of
  // the latest render, not those it was created with.
  const latest = useLatest(events);
  // The initialiser runs once per mount. Creating the attempt on each render would give a new
  // nonce and new html every time, and the running page would be lost.
  const [attempt] = useState(() => createPlayerAttempt(session, kind, () => latest.current));
  const { status, errorCode } = useViewState(attempt);
  // Empty once the failure notice has taken the web view's place; a script sent then is simply
  // dropped.
  const page = useRef<WebFrameHandle>(null);
  // A layout effect ends while the web view is still there to take the last command.
  useLayoutEffect(() => attempt.open((script) => page.current?.injectJavaScript(script)), [attempt]);
  const styles = useStyles();

  // The html is tested as well because a page that couldn't be made turns the status to 'error'
  // only when the effect opens the attempt, which is after the first render.
  if (attempt.html === null || status === 'error') {
    return (
      <Spoken role="alert" style={styles.failure}>
        <Text style={styles.title}>{kind.errorTitle}</Text>
        <Text style={styles.advice}>{kind.errorText(errorCode)}</Text>
        <Button title={kind.reloadTitle} variant="light" onPress={onReload} />
      </Spoken>
    );
  }
  return (
    <View role="group" aria-label={kind.label} style={styles.frame}>
      <WebFrame
        ref={page}
        title={kind.label}
        html={attempt.html}
        baseUrl={session.baseUrl}
        settings={SETTINGS}
        allowNavigation={(url) => url === session.baseUrl || url === 'about:blank'}
        onMessage={attempt.receiveMessage}
        onLoadError={() => attempt.fail('document-load-failed')}
        onHttpError={(error) => {
          // Only the page's own address counts, so a 404 for something the page loads doesn't end
          // the attempt.
          if (error.url === session.baseUrl && error.status >= 400) attempt.fail('document-http-error');
        }}
        onProcessGone={() => attempt.fail('render-process-gone')}
        onProcessTerminated={() => attempt.fail('content-process-terminated')}
      />
      {status === 'loading' && (
        <View style={styles.overlay}>
          <Text style={styles.loading}>{kind.loadingText}</Text>
        </View>
      )}
    </View>
  );
}

/**
 * The overlay takes no touches, so they reach the web view even while the loading text covers it.
 */
const useStyles = paletteStyles((palette) => ({
  frame: { width: '100%', height: 220, backgroundColor: '#000000' },
  overlay: { position: 'absolute', inset: 0, justifyContent: 'center', pointerEvents: 'none' },
  loading: { ...socialTypography.label, textAlign: 'center', color: '#FFFFFF' },
  failure: { minHeight: 220, justifyContent: 'center', gap: 8 },
  title: { ...socialTypography.label, textAlign: 'center', color: palette.text },
  advice: { ...socialTypography.meta, textAlign: 'center', color: palette.secondaryText },
}));
