const DATA_CODEWORDS = 108;
const CORRECTION_CODEWORDS = 26;
const BYTE_MODE = '0100';
const TERMINATOR = '0000';

export const byteBits = (byte: number): string => byte.toString(2).padStart(8, '0');

function dataCodewords(text: string): number[] {
  const bytes = [text.length, ...Array.from(text, (character) => character.charCodeAt(0))];
  // Mode and terminator are half a byte each, so the stream always ends on a whole one.
  const bits = BYTE_MODE + bytes.map(byteBits).join('') + TERMINATOR;
  const used = bits.length / 8;
  return Array.from({ length: DATA_CODEWORDS }, (_, at) => {
    if (at < used) return Number.parseInt(bits.slice(at * 8, at * 8 + 8), 2);
    return (at - used) % 2 === 0 ? 0xec : 0x11;
  });
}

/** The product in GF(256). */
function multiply(left: number, right: number): number {
  let product = 0;
  for (let bit = 7; bit >= 0; bit -= 1) {
    product = (product << 1) ^ (product & 0x80 ? 0x11d : 0);
    if ((right >> bit) & 1) product ^= left;
  }
  return product;
}

/** The coefficients of the Reed–Solomon generator, highest power first. */
function generator(): number[] {
  let polynomial = [1];
  for (let degree = 0, root = 1; degree < CORRECTION_CODEWORDS; degree += 1, root = multiply(root, 2)) {
    const scaled = [0, ...polynomial.map((coefficient) => multiply(coefficient, root))];
    polynomial = [...polynomial, 0].map((coefficient, at) => coefficient ^ (scaled[at] ?? 0));
  }
  return polynomial;
}

/** The data and its error correction for a QR code of version 5, level L. */
export function qrCodewords(text: string): number[] {
  const data = dataCodewords(text);
  const divisor = generator().slice(1);
  const correction = data.reduce<number[]>(
    ([lead = 0, ...rest], codeword) =>
      divisor.map((coefficient, at) => (rest[at] ?? 0) ^ multiply(coefficient, codeword ^ lead)),
    [],
  );
  return [...data, ...correction];
}
