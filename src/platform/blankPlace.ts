const JPEG = 0xffd8;
const PICTURE = 0xda;
const EXIF = 0x45786966;
const LITTLE_ENDIAN = 0x4949;
const GPS = 0x8825;
/** The bytes of a value, by the number of its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8];

/** The Exif of a JPEG, which lies among its first segments. */
function exifIn({ buffer, byteOffset, length }: Uint8Array): DataView | null {
  const jpeg = new DataView(buffer, byteOffset, length);
  if (length < 2 || jpeg.getUint16(0) !== JPEG) return null;
  for (let at = 2; at + 12 <= length && jpeg.getUint8(at + 1) !== PICTURE; at += 2 + jpeg.getUint16(at + 2)) {
    if (jpeg.getUint32(at + 4) === EXIF)
      return new DataView(buffer, byteOffset + at + 10, jpeg.getUint16(at + 2) - 8);
  }
  return null;
}

/**
 * Puts zeros where a JPEG tells the place at which it was taken, and answers whether it did. All else stays, above
 * all which way up the photo is.
 */
export function blankPlace(startOfFile: Uint8Array): boolean {
  try {
    const exif = exifIn(startOfFile);
    if (!exif) return false;
    const isLittle = exif.getUint16(0) === LITTLE_ENDIAN;
    const short = (at: number) => exif.getUint16(at, isLittle);
    const long = (at: number) => exif.getUint32(at, isLittle);
    const entriesOf = (directory: number) =>
      Array.from({ length: short(directory) }, (_, index) => directory + 2 + index * 12);
    const place = entriesOf(long(4)).find((entry) => short(entry) === GPS);
    if (place === undefined) return false;
    // Nothing beyond the Exif is touched, however long a damaged value claims to be.
    const bytes = new Uint8Array(exif.buffer, exif.byteOffset, exif.byteLength);
    for (const entry of entriesOf(long(place + 8))) {
      const size = (SIZES[short(entry + 2)] ?? 0) * long(entry + 4);
      const value = size > 4 ? long(entry + 8) : entry + 8;
      bytes.fill(0, value, value + size);
    }
    return true;
  } catch {
    // An Exif that leads out of itself tells nobody anything.
    return false;
  }
}
