/** An absolute address, or null; `base` completes one that isn't. On the phone `URL` is Expo's, which follows the standard. */
export function parseUrl(text: string, base?: string): URL | null {
  try {
    return new URL(text, base);
  } catch {
    return null;
  }
}

/** Whether a text is an HTTPS address without a user or a fragment. */
export function isBareHttps(text: string): boolean {
  const url = parseUrl(text);
  if (url?.protocol !== 'https:' || url.hash !== '') return false;
  // The parser drops an empty user, so the text is asked as well.
  return url.username === '' && url.password === '' && !/^https:\/\/[^/?#]*@/i.test(text);
}
