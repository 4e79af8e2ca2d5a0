// An OFD file is a ZIP archive. Only its directory is read; nothing is unpacked.

import { fault } from '../../core/ensure';

const END_RECORD = { signature: 0x06054b50, length: 22 };
const ENTRY = { signature: 0x02014b50, length: 46 };
const MAX_COMMENT_LENGTH = 0xffff;
const MAX_ENTRIES = 512;
const MAX_UNPACKED_BYTES = 64 * 1024 * 1024;
const ENCRYPTED = 1;
const STORED_OR_DEFLATED = [0, 8];

const badDirectory = fault('OFD文件目录无效');

/**
 * Finds the end record, checks that the directory lies directly before it, then walks the entries.
 * Returns nothing; a file that fails a check throws.
 */
export function checkOfdArchive(bytes: Uint8Array): void {
  // The offset matters when bytes is a window into a larger buffer.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const short = (at: number) => view.getUint16(at, true);
  const long = (at: number) => view.getUint32(at, true);

  function findEndRecord(): number {
    const last = bytes.length - END_RECORD.length;
    // A comment may follow the end record, so the search runs backwards. In a 1000-byte file last
    // is 978; a 10-byte comment puts the record at 968, and 968 + 10 gives 978 again. Under 22
    // bytes last is negative and the loop never runs.
    for (let at = last; at >= Math.max(0, last - MAX_COMMENT_LENGTH); at--) {
      if (long(at) !== END_RECORD.signature) continue;
      const isOneDisk = short(at + 4) === 0 && short(at + 6) === 0;
      if (isOneDisk && at + short(at + 20) === last) return at;
      break;
    }
    throw new Error('原票不是完整OFD文件');
  }

  const end = findEndRecord();
  const count = short(end + 10);
  const start = long(end + 16);
  if (count < 1 || count > MAX_ENTRIES || count !== short(end + 8) || start + long(end + 12) !== end) {
    throw badDirectory();
  }

  function entryAt(at: number) {
    const nameAt = at + ENTRY.length;
    if (nameAt > end || long(at) !== ENTRY.signature) throw badDirectory();
    const nameLength = short(at + 28);
    const next = nameAt + nameLength + short(at + 30) + short(at + 32);
    const isReadable = (short(at + 8) & ENCRYPTED) === 0 && STORED_OR_DEFLATED.includes(short(at + 10));
    // A file's data must begin before the directory does, and its entry must not run into the end
    // record.
    if (!isReadable || nameLength < 1 || next > end || long(at + 42) >= start) throw badDirectory();
    const name = Array.from(bytes.subarray(nameAt, nameAt + nameLength), (byte) =>
      String.fromCharCode(byte),
    ).join('');
    if (name.startsWith('/') || name.includes('\\') || name.split('/').includes('..')) throw badDirectory();
    return { name, size: long(at + 24), next };
  }

  let at = start;
  let unpacked = 0;
  let hasMainDocument = false;
  for (let read = 0; read < count; read++) {
    const { name, size, next } = entryAt(at);
    unpacked += size;
    if (unpacked > MAX_UNPACKED_BYTES) throw new Error('OFD文件解压大小超限');
    hasMainDocument ||= name === 'OFD.xml' && size > 0;
    at = next;
  }
  // The walk must stop exactly at the end record; leftover bytes mean that count and directory
  // disagree.
  if (!hasMainDocument || at !== end) throw new Error('OFD主文档缺失');
}
