import { onFirstUse } from '../onFirstUse';

const RATE = 8000;
const NOTES_HZ = [392, 440, 523, 587, 659, 587, 523, 392];

/** Eight fading notes of one second each, as a WAV file of eight bits. */
export const chimes = onFirstUse(() => {
  const samples = Buffer.alloc(NOTES_HZ.length * RATE).map((_, index) => {
    const second = (index % RATE) / RATE;
    const pitch = NOTES_HZ[Math.floor(index / RATE)] ?? 0;
    return 128 + 60 * Math.exp(-4 * second) * Math.sin(2 * Math.PI * pitch * second);
  });
  const head = Buffer.alloc(44);
  head.write('RIFF');
  head.writeUInt32LE(36 + samples.length, 4);
  head.write('WAVEfmt ', 8);
  head.writeUInt32LE(16, 16);
  // Plain samples, in one channel.
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(RATE, 24);
  head.writeUInt32LE(RATE, 28);
  head.writeUInt16LE(1, 32);
  head.writeUInt16LE(8, 34);
  head.write('data', 36);
  head.writeUInt32LE(samples.length, 40);
  return Buffer.concat([head, samples]);
});
