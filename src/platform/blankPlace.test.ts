import { expect, test } from 'vitest';

import { blankPlace } from './blankPlace';

const words = (...values: number[]) => values.flatMap((value) => [value & 255, value >> 8]);

test.each([
  ['is longer than the Exif', 5000, 44],
  ['lies behind the Exif', 8, 70],
])('a damaged position that %s costs the photo nothing of its picture', (_, length, place) => {
  const directory = words(1, 0x8825, 4, 1, 0, 26, 0, 0, 0);
  const position = words(1, 2, 1, length, 0, place, 0, 0, 0);
  const exif = [...Buffer.from('Exif\0\0II*\0'), ...words(8, 0), ...directory, ...position];
  const picture = [255, 0xda, ...new Uint8Array(50).fill(7)];
  const photo = Uint8Array.from([255, 0xd8, 255, 0xe1, 0, exif.length + 2, ...exif, ...picture]);
  blankPlace(photo);
  expect(photo.slice(-picture.length)).toEqual(Uint8Array.from(picture));
});
