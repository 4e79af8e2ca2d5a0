import type { WebViewProps } from 'react-native-webview';

/** A document in a web view of its own. Give it a new `key` for a new page. */
export interface WebFrameProps {
  html: string;
  /** What a screen reader calls the frame in a browser. */
  title?: string;
  /** The page's address and origin. */
  baseUrl: string;
  settings: WebFrameSettings;
  allowNavigation: (url: string) => boolean;
  /** `url` is the page's whole address or its bare origin, as the phone reports it. */
  onMessage: (message: { data: string; url?: string }) => void;
  onLoadError: () => void;
  onHttpError: (error: { url: string; status: number }) => void;
  /** The system has ended the process that draws the page. */
  onProcessGone: () => void;
  /** The same, as iOS reports it. */
  onProcessTerminated?: () => void;
}

export interface WebFrameHandle {
  /** Runs one line of script inside the page. */
  injectJavaScript(script: string): void;
  /** A "message" event, which Android gives to the page's document and iOS to its window. */
  postMessage(data: string): void;
}

/** Named as the phone's web view names them, so that its adapter passes them on as they are. */
export type WebFrameSettings = Pick<
  WebViewProps,
  | 'javaScriptEnabled'
  | 'allowFileAccess'
  | 'allowFileAccessFromFileURLs'
  | 'allowUniversalAccessFromFileURLs'
  | 'cacheEnabled'
  | 'domStorageEnabled'
  | 'incognito'
  | 'sharedCookiesEnabled'
  | 'thirdPartyCookiesEnabled'
  | 'javaScriptCanOpenWindowsAutomatically'
  | 'setSupportMultipleWindows'
  | 'mixedContentMode'
  | 'textZoom'
  | 'overScrollMode'
  | 'allowsInlineMediaPlayback'
  | 'allowsFullscreenVideo'
  | 'allowsProtectedMedia'
  | 'mediaPlaybackRequiresUserAction'
  | 'limitsNavigationsToAppBoundDomains'
  | 'androidLayerType'
  | 'setBuiltInZoomControls'
  | 'setDisplayZoomControls'
>;

/** The page can run its script and nothing else: it keeps nothing, reads no files and opens no windows. */
export const LOCKED_WEB_FRAME: WebFrameSettings = {
  javaScriptEnabled: true,
  allowFileAccess: false,
  allowFileAccessFromFileURLs: false,
  allowUniversalAccessFromFileURLs: false,
  cacheEnabled: false,
  domStorageEnabled: false,
  incognito: true,
  sharedCookiesEnabled: false,
  thirdPartyCookiesEnabled: false,
  javaScriptCanOpenWindowsAutomatically: false,
  setSupportMultipleWindows: false,
  mixedContentMode: 'never',
  textZoom: 100,
  overScrollMode: 'never',
};
