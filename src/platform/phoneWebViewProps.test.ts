import { expect, test, vi } from 'vitest';

import { phoneWebViewProps } from './phoneWebViewProps';
import { LOCKED_WEB_FRAME } from './webFrameProps';

test("the phone's web view gets every lock, and can hand no address to another app", () => {
  const { onShouldStartLoadWithRequest, ...given } = phoneWebViewProps({
    html: '<p>',
    baseUrl: 'https://www.zentrova.example/page',
    settings: LOCKED_WEB_FRAME,
    allowNavigation: (url) => url === 'about:blank',
    onMessage: vi.fn(),
    onLoadError: vi.fn(),
    onHttpError: vi.fn(),
    onProcessGone: vi.fn(),
  });
  expect(given).toMatchObject({
    source: { html: '<p>', baseUrl: 'https://www.zentrova.example/page' },
    originWhitelist: ['*'],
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
  });
  expect(onShouldStartLoadWithRequest!({ url: 'https://elsewhere.example/' } as never)).toBe(false);
});
