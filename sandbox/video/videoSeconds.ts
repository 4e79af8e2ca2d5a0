import type { Content } from '../storage/content';

const WINDOW = 1024 * 1024;
const BYTES_PER_SECOND = 180_000;

/** The duration in an MP4's header, which stands at its start or its end. Any other file is judged by its size. */
export function videoSeconds(file: Pick<Content, 'byteSize' | 'read'>): number {
  const { byteSize } = file;
  for (const start of [0, Math.max(0, byteSize - WINDOW)]) {
    const bytes = file.read(start, Math.min(byteSize, start + WINDOW));
    const at = bytes.indexOf('mvhd');
    if (at < 0 || at + 36 > bytes.length) continue;
    // The header's second version has times of 64 bits.
    const [perSecond, length] =
      bytes[at + 4] === 1
        ? [bytes.readUInt32BE(at + 24), Number(bytes.readBigUInt64BE(at + 28))]
        : [bytes.readUInt32BE(at + 16), bytes.readUInt32BE(at + 20)];
    if (perSecond > 0 && length > 0) return length / perSecond;
  }
  return Math.max(1, byteSize / BYTES_PER_SECOND);
}
