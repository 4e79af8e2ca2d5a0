import { UserInputError } from '../../../core/messages/inputErrors';
import { byteBits, qrCodewords } from './qrCodewords';

const SIZE = 37;
const LAST = SIZE - 1;
const TIMING_LINE = 6;
const FORMAT_LINE = 8;
const ALIGNMENT_CENTRE = 30;
const FINDER_CENTRES = [
  [3, 3],
  [3, LAST - 3],
  [LAST - 3, 3],
] as const;
/** Level L and mask 0 with their BCH code, masked with 0x5412. */
const FORMAT = 0b111_0111_1100_0100;

const formatBit = (bit: number) => ((FORMAT >> bit) & 1) === 1;

/** The format stands twice: around the top-left finder, and split between the other two. */
function formatModule(row: number, column: number): boolean | null {
  if (column === FORMAT_LINE) {
    if (row <= FORMAT_LINE) return formatBit(row < TIMING_LINE ? row : row - 1);
    if (row === LAST - 7) return true;
    if (row > LAST - 7) return formatBit(14 - (LAST - row));
  }
  if (row === FORMAT_LINE) {
    if (column < FORMAT_LINE) return formatBit(column < TIMING_LINE ? 14 - column : 8);
    if (column >= LAST - 7) return formatBit(LAST - column);
  }
  return null;
}

/** Whether a module of the patterns that every symbol has is dark; null where data goes. */
function fixedModule(row: number, column: number): boolean | null {
  const ringAround = (r: number, c: number) => Math.max(Math.abs(row - r), Math.abs(column - c));
  const finderRing = Math.min(...FINDER_CENTRES.map(([r, c]) => ringAround(r, c)));
  if (finderRing <= 4) return finderRing !== 2 && finderRing !== 4;
  const alignmentRing = ringAround(ALIGNMENT_CENTRE, ALIGNMENT_CENTRE);
  if (alignmentRing <= 2) return alignmentRing !== 1;
  if (row === TIMING_LINE || column === TIMING_LINE) return (row + column) % 2 === 0;
  return formatModule(row, column);
}

/** The order in which data fills the symbol: up and down pairs of columns, from the right. */
function* zigzag(): Generator<[row: number, column: number]> {
  let isUpward = true;
  for (let right = LAST; right > 0; right -= 2, isUpward = !isUpward) {
    if (right === TIMING_LINE) right -= 1;
    for (let step = 0; step < SIZE; step += 1) {
      const row = isUpward ? LAST - step : step;
      yield [row, right];
      yield [row, right - 1];
    }
  }
}

/** The rows of a QR code of version 5, level L and mask 0, without its quiet zone. True is dark. */
export function communityInviteQr(text: string): boolean[][] {
  if (!/^[ -~]{1,106}$/.test(text)) {
    throw new UserInputError('邀请地址超出当前海报二维码容量，不能生成错误二维码');
  }
  const bits = qrCodewords(text).map(byteBits).join('');
  const darkData = new Set<number>();
  let placed = 0;
  for (const [row, column] of zigzag()) {
    if (fixedModule(row, column) !== null) continue;
    const isMasked = (row + column) % 2 === 0;
    if ((bits[placed] === '1') !== isMasked) darkData.add(row * SIZE + column);
    placed += 1;
  }
  const line = Array.from({ length: SIZE }, (_, at) => at);
  return line.map((row) =>
    line.map((column) => fixedModule(row, column) ?? darkData.has(row * SIZE + column)),
  );
}
