import { createHmac } from 'node:crypto';

import type { SandboxRequest } from '../route';

/** The storage's header signature, version 1. It shares no code with the app's, so that it can catch that one out. */
export function signatureOf(
  { method, headers }: SandboxRequest<never>,
  resource: string,
  secret: string,
): string {
  const ownHeaders = Object.keys(headers)
    .filter((name) => name.startsWith('x-oss-'))
    .sort()
    .map((name) => `${name}:${headers[name]}`);
  const { 'content-md5': md5 = '', 'content-type': type = '', date = '' } = headers;
  return createHmac('sha1', secret)
    .update([method, md5, type, date, ...ownHeaders, resource].join('\n'))
    .digest('base64');
}
