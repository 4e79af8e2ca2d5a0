/**
 * The bytes of a text in pieces. Joining them, or encoding many megabytes in one go, would freeze the screen. They are
 * encoded twice, since to keep the first bytes until their number is known would take as much memory again.
 */
export async function encodeInPieces(pieces: readonly string[]): Promise<Uint8Array<ArrayBuffer>> {
  const encoder = new TextEncoder();
  async function forEach(take: (bytes: Uint8Array) => void): Promise<void> {
    for (const piece of pieces) {
      take(encoder.encode(piece));
      await new Promise<void>((resolve) => setTimeout(resolve, 0));
    }
  }
  let size = 0;
  await forEach(({ length }) => (size += length));
  const bytes = new Uint8Array(size);
  let at = 0;
  await forEach((next) => {
    bytes.set(next, at);
    at += next.length;
  });
  return bytes;
}
