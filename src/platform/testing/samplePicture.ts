import { crc32, deflateSync } from 'node:zlib';

import type { ChosenPicture } from '../imagePicker.node';

/** A real PNG of three upright stripes, red, green and blue, for a test or a journey to pick. */
export function samplePicture(name = '照片.png', width = 300, height = 200): ChosenPicture {
  // Each row begins with a byte that names its filter, here none.
  const row = Buffer.alloc(1 + width * 3);
  for (let x = 0; x < width; x++) row[1 + x * 3 + Math.floor((x * 3) / width)] = 255;
  const eightBitColour = Buffer.from([8, 2, 0, 0, 0]);
  const content = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', Buffer.concat([uint32(width), uint32(height), eightBitColour])),
    chunk('IDAT', deflateSync(Buffer.alloc(row.length * height, row))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
  return { name, content, width, height };
}

function chunk(type: string, data: Buffer): Buffer {
  const typed = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([uint32(data.length), typed, uint32(crc32(typed))]);
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}
