import type { WebViewProps } from 'react-native-webview';

import type { WebFrameProps } from './webFrameProps';

/** A web frame in the words of the phone's web view. */
export function phoneWebViewProps(frame: WebFrameProps): WebViewProps {
  return {
    ...frame.settings,
    source: { html: frame.html, baseUrl: frame.baseUrl },
    // An address that isn't on this list opens in another app, so all are, and the next line decides.
    originWhitelist: ['*'],
    onShouldStartLoadWithRequest: ({ url }) => frame.allowNavigation(url),
    onMessage: ({ nativeEvent: { data, url } }) => frame.onMessage({ data, url }),
    onError: frame.onLoadError,
    onHttpError: ({ nativeEvent: { url, statusCode } }) => frame.onHttpError({ url, status: statusCode }),
    onRenderProcessGone: frame.onProcessGone,
    onContentProcessDidTerminate: frame.onProcessTerminated,
  };
}
