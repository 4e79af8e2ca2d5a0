import { expect, test } from 'vitest';

import { encodeInPieces } from './encodeInPieces';

test('the screen can draw while a long text is encoded', async () => {
  const pieces = ['\uFEFF昵称', '\r\n🌱 Lin', '\r\n周'];
  let drawn = 0;
  const screen = setInterval(() => (drawn += 1), 0);
  const bytes = await encodeInPieces(pieces);
  clearInterval(screen);
  expect(Buffer.from(bytes)).toEqual(Buffer.from(pieces.join('')));
  expect(drawn).toBeGreaterThanOrEqual(pieces.length);
});
