type Headers = Record<string, string>;

function nameOf(headers: Headers, name: string): string | undefined {
  return Object.keys(headers).find((key) => key.toLowerCase() === name.toLowerCase());
}

export function headerValue(headers: Headers | undefined, name: string): string | undefined {
  const own = headers && nameOf(headers, name);
  return own && headers[own];
}

/** Takes the place of a header that the caller wrote in another letter case. */
function replaceHeader(headers: Headers, name: string, value: string): void {
  const own = nameOf(headers, name);
  if (own) delete headers[own];
  headers[name] = value;
}

export interface OwnHeaders {
  hasBody: boolean;
  token: string | null | undefined;
  idempotencyKey: string | undefined;
}

export function requestHeaders(callers: Headers | undefined, own: OwnHeaders): Headers {
  const headers = { ...callers };
  if (own.hasBody && !nameOf(headers, 'Content-Type')) headers['Content-Type'] = 'application/json';
  if (own.token) replaceHeader(headers, 'Authorization', `Bearer ${own.token}`);
  if (own.idempotencyKey) replaceHeader(headers, 'Idempotency-Key', own.idempotencyKey);
  return headers;
}
