/** An absolute address, or null. On the phone `URL` is Expo's, which follows the standard. */
export function parseUrl(text: string): URL | null {
  try {
    return new URL(text);
  } catch {
    return null;
  }
}
