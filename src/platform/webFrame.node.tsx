import { type Ref, useImperativeHandle, useLayoutEffect, useState } from 'react';

import type { WebFrameHandle, WebFrameProps } from './webFrameProps';

export interface TestWebFrame {
  props: WebFrameProps;
  /** What the app has run inside the page. */
  scripts: string[];
  /** What it has posted to the page. */
  messages: string[];
}

/** The web views on the screen, newest last. They show nothing: the test plays their pages. */
export const webFrames: TestWebFrame[] = [];

export function WebFrame({ ref, ...props }: WebFrameProps & { ref?: Ref<WebFrameHandle> }) {
  const [frame] = useState<TestWebFrame>(() => ({ props, scripts: [], messages: [] }));
  frame.props = props;
  useImperativeHandle(ref, () => ({
    injectJavaScript: (script) => void frame.scripts.push(script),
    postMessage: (data) => void frame.messages.push(data),
  }));
  useLayoutEffect(() => {
    webFrames.push(frame);
    return () => void webFrames.splice(webFrames.indexOf(frame), 1);
  }, [frame]);
  return null;
}
