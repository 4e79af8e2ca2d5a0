/** An absolute address, or null; `base` completes one that isn't. On the phone `URL` is Expo's, which follows the standard. */
export function parseUrl(text: string, base?: string): URL | null {
  try {
    return new URL(text, base);
  } catch {
    return null;
  }
}
