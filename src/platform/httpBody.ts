import type { HttpBody } from './ports';

const PIECE_BYTES = 256 * 1024;

export async function readBody(body: HttpBody | null): Promise<Uint8Array<ArrayBuffer>> {
  if (!body) return new Uint8Array();
  const reader = body.getReader();
  const chunks: Uint8Array[] = [];
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    if (next.value) chunks.push(next.value);
  }
  return joinChunks(chunks);
}

/** A text of many megabytes, decoded in one go, would freeze the screen. */
export async function readInPieces(body: HttpBody | null): Promise<string[]> {
  if (!body) return [];
  const reader = body.getReader();
  const decoder = new TextDecoder();
  const pieces: string[] = [];
  let bytesSincePause = 0;
  for (let next = await reader.read(); !next.done; next = await reader.read()) {
    const { value = new Uint8Array() } = next;
    for (let from = 0; from < value.length; from += PIECE_BYTES) {
      const bytes = value.subarray(from, from + PIECE_BYTES);
      pieces.push(decoder.decode(bytes, { stream: true }));
      bytesSincePause += bytes.length;
      if (bytesSincePause < PIECE_BYTES) continue;
      bytesSincePause = 0;
      await new Promise<void>((resolve) => setTimeout(resolve, 0));
    }
  }
  return [...pieces, decoder.decode()];
}

export function joinChunks(chunks: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(chunks.reduce((size, { length }) => size + length, 0));
  let at = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, at);
    at += chunk.length;
  }
  return bytes;
}
