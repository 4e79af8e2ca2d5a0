import { WebView } from 'react-native-webview';

import type { PdfFrameProps } from './pdfFrameProps';
import { LOCKED_WEB_FRAME } from './webFrameProps';

/** Only the web view of iOS can show a PDF. */
export function PdfFrame({ url, title, allowNavigation, onError }: PdfFrameProps) {
  return (
    <WebView
      {...LOCKED_WEB_FRAME}
      javaScriptEnabled={false}
      allowsLinkPreview={false}
      aria-label={title}
      source={{ uri: url }}
      // An address that isn't on this list opens in another app, so all are, and the next line decides.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={(request) => allowNavigation(request.url)}
      onError={onError}
      onHttpError={onError}
    />
  );
}
