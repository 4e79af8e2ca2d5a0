import { useRef } from 'react';

import { type IOSVerificationViewProps, VERIFICATION_HANDLER } from './verificationViewProps';

/** An inline frame. It can reach only into a page of the app page's own origin; any other has failed. */
export function IOSVerificationView(props: IOSVerificationViewProps) {
  const latest = useRef(props);
  latest.current = props;

  function connect({ contentDocument: document }: HTMLIFrameElement): void {
    const page = document?.defaultView;
    if (!page || hasFailed(page)) return props.onFailure();
    const postMessage = (message: unknown) =>
      latest.current.onMessage({ data: JSON.stringify(message), url: page.location.href });
    Object.assign(page, { webkit: { messageHandlers: { [VERIFICATION_HANDLER]: { postMessage } } } });
    // In a phone's web view the page has no parent but itself.
    page.eval(`{ const parent = window; ${props.injectedScript} }`);
  }

  return (
    <iframe
      title={props.label}
      aria-label={props.label}
      src={props.verificationURL}
      inert={!props.takesTouches}
      onLoad={({ currentTarget }) => connect(currentTarget)}
      style={{ position: 'absolute', width: '100%', height: '100%', border: 'none' }}
    />
  );
}

const hasFailed = (page: Window) =>
  page.performance
    .getEntriesByType('navigation')
    .some((load) => 'responseStatus' in load && Number(load.responseStatus) >= 400);
