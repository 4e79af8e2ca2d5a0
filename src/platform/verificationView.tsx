import { Platform, View } from 'react-native';
import { WebView } from 'react-native-webview';

import { type IOSVerificationViewProps, VERIFICATION_HANDLER } from './verificationViewProps';
import { LOCKED_WEB_FRAME } from './webFrameProps';

// WebKit makes these two objects anew unless they are held, and the added handler would go with them.
const ADD_HANDLER = `window.__ztvHeld = [webkit, webkit.messageHandlers];
webkit.messageHandlers.${VERIFICATION_HANDLER} = {
  postMessage: (message) => window.ReactNativeWebView.postMessage(JSON.stringify(message)),
};
true;`;

export function IOSVerificationView(props: IOSVerificationViewProps) {
  const { verificationURL, onMessage, onFailure } = props;
  if (Platform.OS !== 'ios') return <View />;
  return (
    <View style={{ flex: 1, pointerEvents: props.takesTouches ? 'auto' : 'none' }}>
      <WebView
        {...LOCKED_WEB_FRAME}
        accessibilityLabel={props.label}
        source={{ uri: verificationURL }}
        // An address that isn't on this list opens in another app, so all are, and the next line decides.
        originWhitelist={['*']}
        onShouldStartLoadWithRequest={({ url, isTopFrame }) => !isTopFrame || url === verificationURL}
        injectedJavaScriptBeforeContentLoaded={ADD_HANDLER}
        injectedJavaScript={props.injectedScript}
        onMessage={({ nativeEvent: { data, url } }) => onMessage({ data, url })}
        onError={onFailure}
        onHttpError={onFailure}
        onContentProcessDidTerminate={onFailure}
        renderError={() => <View />}
        scrollEnabled={false}
      />
    </View>
  );
}
