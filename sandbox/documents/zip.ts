/*
 * Writes a ZIP archive in memory: the files one after another, then a directory that repeats their
 * headers with their positions, then the record that closes the archive.
 */
import { crc32 } from 'node:zlib';

function little(...fields: [bytes: 2 | 4, value: number][]): Buffer {
  return Buffer.concat(
    fields.map(([bytes, value]) => {
      const field = Buffer.alloc(bytes);
      field.writeUIntLE(value, 0, bytes);
      return field;
    }),
  );
}

/** A ZIP archive of these texts, stored as they are. */
export function zipOf(texts: Record<string, string>): Buffer {
  let body = Buffer.alloc(0);
  const entries = Object.entries(texts).map(([path, text]) => {
    const [name, content] = [Buffer.from(path), Buffer.from(text)];
    // These fields stand alike in a file's own header and in the directory. Both sizes are equal
    // because nothing is compressed.
    const header = Buffer.concat([
      little([2, 20], [2, 0], [2, 0], [2, 0], [2, 0x21], [4, crc32(content)]),
      little([4, content.length], [4, content.length], [2, name.length], [2, 0]),
    ]);
    // Has to be taken before `body` grows, as it holds the offset at which this file starts.
    const place = little([2, 0], [2, 0], [2, 0], [4, 0], [4, body.length]);
    body = Buffer.concat([body, little([4, 0x04034b50]), header, name, content]);
    return Buffer.concat([little([4, 0x02014b50], [2, 20]), header, place, name]);
  });
  const directory = Buffer.concat(entries);
  const counts = little([2, 0], [2, 0], [2, entries.length], [2, entries.length]);
  const place = little([4, directory.length], [4, body.length], [2, 0]);
  return Buffer.concat([body, directory, little([4, 0x06054b50]), counts, place]);
}
