import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';

import type { WebFrameHandle, WebFrameProps } from './webFrameProps';

type FrameWindow = Window & typeof globalThis & { ReactNativeWebView: { postMessage(data: string): void } };

/** An inline frame. It shows documents of the app page's own origin; the phone's can have any. */
export function WebFrame({ ref, ...props }: WebFrameProps & { ref?: Ref<WebFrameHandle> }) {
  const { html, baseUrl } = props;
  const place = useRef<HTMLDivElement>(null);
  const page = useRef<FrameWindow>(null);
  const latest = useRef(props);
  useEffect(() => {
    latest.current = props;
  });

  useEffect(() => {
    const frame = document.createElement('iframe');
    frame.title = latest.current.title ?? '';
    frame.sandbox.add('allow-scripts', 'allow-same-origin');
    Object.assign(frame.style, { position: 'absolute', width: '100%', height: '100%', border: 'none' });
    place.current!.append(frame);
    // As on a phone, nothing passes within the call that sent it, and nothing after the page has gone.
    const later = (task: () => void) => setTimeout(() => frame.isConnected && task());
    const loadFailed = () => later(() => latest.current.onLoadError());

    if (new URL(baseUrl).origin === location.origin) {
      page.current = openPage(frame, html, (data, url) =>
        later(() => latest.current.onMessage({ data, url })),
      );
      const opened = frame.contentDocument;
      // A browser can't hold a page back from leaving, so one that has left counts as failed.
      frame.addEventListener('load', () => {
        if (frame.contentDocument !== opened) loadFailed();
      });
    } else {
      loadFailed();
    }
    return () => {
      page.current = null;
      frame.remove();
    };
  }, [html, baseUrl]);

  useImperativeHandle(ref, () => ({
    injectJavaScript: (script) => void setTimeout(() => page.current?.eval(script)),
    postMessage: (data) =>
      void setTimeout(() => page.current?.document.dispatchEvent(new MessageEvent('message', { data }))),
  }));

  return <div ref={place} style={{ position: 'relative', flex: 1 }} />;
}

/** Written into the frame, the page has the app page's address and may change it within that origin. */
function openPage(
  frame: HTMLIFrameElement,
  html: string,
  post: (data: string, url: string) => void,
): FrameWindow {
  const page = frame.contentWindow as FrameWindow;
  page.document.open();
  page.ReactNativeWebView = { postMessage: (data) => post(data, page.location.href) };
  page.document.write(html);
  page.document.close();
  return page;
}
