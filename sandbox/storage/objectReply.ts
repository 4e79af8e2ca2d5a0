/*
 * Answers a request for an object with its whole content or with one byte range. The range header
 * is parsed first and settles status, headers and the span to send; the body then reads that span
 * slice by slice as the reader pulls, so a large object need not be in memory at once.
 */
import { Reply } from '../route';
import type { Content } from './content';

const SLICE = 1024 * 1024;

/** An object's bytes, or the range of them that a player asks for. */
export function objectReply(
  object: Pick<Content, 'byteSize' | 'read'> & { mimeType: string },
  range = '',
): Reply {
  const { byteSize, mimeType } = object;
  const wanted = rangeOf(range, byteSize);
  const { start, end } = wanted ?? { start: 0, end: byteSize };
  if (wanted && start >= end) return new Reply(416, null, { 'content-range': `bytes */${byteSize}` });

  let position = start;
  const body = new ReadableStream<Uint8Array>({
    pull(stream) {
      if (position >= end) return stream.close();
      stream.enqueue(object.read(position, Math.min(position + SLICE, end)));
      position += SLICE;
    },
  });
  return new Reply(wanted ? 206 : 200, body, {
    'content-type': mimeType,
    'content-length': String(end - start),
    'accept-ranges': 'bytes',
    ...(wanted && { 'content-range': `bytes ${start}-${end - 1}/${byteSize}` }),
  });
}

/**
 * The returned `end` is exclusive, while the header's last byte is inclusive. With 1000 bytes,
 * `bytes=0-499` gives 0 to 500 and `bytes=-200` gives 800 to 1000. Other forms, such as several
 * ranges, give null and so the whole object.
 */
function rangeOf(header: string, size: number): { start: number; end: number } | null {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  if (first) return { start: Number(first), end: last ? Math.min(Number(last) + 1, size) : size };
  return last ? { start: Math.max(0, size - Number(last)), end: size } : null;
}

/** Bytes in memory, as `objectReply` takes them. */
export const servedBytes = (mimeType: string, bytes: Buffer) => ({
  mimeType,
  byteSize: bytes.length,
  read: (start = 0, end = bytes.length) => bytes.subarray(start, end),
});
