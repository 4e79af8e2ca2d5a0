import type { Ref } from 'react';
import { View } from 'react-native';
import { WebView } from 'react-native-webview';

import type { WebFrameHandle, WebFrameProps } from './webFrameProps';

export function WebFrame({
  ref,
  html,
  baseUrl,
  settings,
  allowNavigation,
  onMessage,
  onLoadError,
  onHttpError,
  onProcessGone,
}: WebFrameProps & { ref?: Ref<WebFrameHandle> }) {
  return (
    <WebView
      ref={ref as Ref<WebView>}
      {...settings}
      source={{ html, baseUrl }}
      // An address that isn't on this list opens in another app, so every one goes on to the next line.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => allowNavigation(url)}
      onMessage={({ nativeEvent: { data, url } }) => onMessage({ data, url })}
      onError={onLoadError}
      renderError={() => <View />}
      onHttpError={({ nativeEvent: { url, statusCode } }) => onHttpError({ url, status: statusCode })}
      onRenderProcessGone={onProcessGone}
    />
  );
}
