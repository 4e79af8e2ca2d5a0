/** Reads change nothing on the server. */
export function isReadMethod(method: string): boolean {
  return ['GET', 'HEAD'].includes(method.toUpperCase());
}
