import type { Ref } from 'react';
import { View } from 'react-native';
import { WebView } from 'react-native-webview';

import { phoneWebViewProps } from './phoneWebViewProps';
import type { WebFrameHandle, WebFrameProps } from './webFrameProps';

export function WebFrame({ ref, ...frame }: WebFrameProps & { ref?: Ref<WebFrameHandle> }) {
  return <WebView ref={ref as Ref<WebView>} {...phoneWebViewProps(frame)} renderError={() => <View />} />;
}
