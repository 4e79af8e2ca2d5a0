// Trying numbers is all this does, some three million for one verification, so it has a SHA-256 of its
// own: it allocates nothing per number and hashes the salt's full blocks once. A general one is four
// times slower, which a weak phone would feel. Only workers load this file, hence the tables up here.

// prettier-ignore
const ROUND_CONSTANTS = new Int32Array([
  0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
  0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
  0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
  0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
  0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
  0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
  0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
  0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2,
]);
const INITIAL_STATE = [
  0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19,
];
const BLOCK = 64;
const LENGTH_FIELD = 8;

const schedule = new Int32Array(64);

/**
 * The smallest number for which SHA-256 of salt + number (decimal) begins with `target`, from `from` up and
 * below `to`; null when there is none.
 */
export function solveProofOfWork(salt: string, target: string, from = 0, to = Infinity): number | null {
  const wanted = createTargetTest(target);
  const encoder = new TextEncoder();
  const saltBytes = encoder.encode(salt);

  const saltState = Int32Array.from(INITIAL_STATE);
  const hashed = saltBytes.length - (saltBytes.length % BLOCK);
  for (let at = 0; at < hashed; at += BLOCK) compress(saltState, saltBytes, at);

  // What is left of the salt, then the number's digits, then the padding: one block or two.
  const tail = new Uint8Array(2 * BLOCK);
  tail.set(saltBytes.subarray(hashed));
  const digitsAt = saltBytes.length - hashed;
  const state = new Int32Array(8);

  for (let number = from; number < to;) {
    const digits = encoder.encode(String(number));
    const end = digitsAt + digits.length;
    const size = end + 1 + LENGTH_FIELD <= BLOCK ? BLOCK : 2 * BLOCK;
    tail.fill(0, end);
    tail.set(digits, digitsAt);
    tail[end] = 0x80;
    new DataView(tail.buffer).setUint32(size - 4, (saltBytes.length + digits.length) * 8);

    for (const next = Math.min(10 ** digits.length, to); number < next; number++) {
      state.set(saltState);
      compress(state, tail, 0);
      if (size > BLOCK) compress(state, tail, BLOCK);
      if (wanted(state)) return number;
      countUp(tail, end - 1, digitsAt);
    }
  }
  return null;
}

const ZERO = 0x30;
const NINE = 0x39;

function countUp(bytes: Uint8Array, last: number, first: number): void {
  let at = last;
  while (at >= first && bytes[at] === NINE) bytes[at--] = ZERO;
  if (at >= first) bytes[at]!++;
}

function createTargetTest(target: string): (state: Int32Array) => boolean {
  const words: { value: number; mask: number }[] = [];
  for (let at = 0; at < target.length; at += 8) {
    const digits = target.slice(at, at + 8);
    words.push({
      value: parseInt(digits.padEnd(8, '0'), 16) | 0,
      mask: parseInt('f'.repeat(digits.length).padEnd(8, '0'), 16) | 0,
    });
  }
  return (state) => {
    for (let i = 0; i < words.length; i++) {
      if ((state[i]! & words[i]!.mask) !== words[i]!.value) return false;
    }
    return true;
  };
}

/** Takes one block of bytes into the state of SHA-256. */
function compress(state: Int32Array, bytes: Uint8Array, offset: number): void {
  for (let i = 0, at = offset; i < 16; i++, at += 4) {
    schedule[i] = (bytes[at]! << 24) | (bytes[at + 1]! << 16) | (bytes[at + 2]! << 8) | bytes[at + 3]!;
  }
  for (let i = 16; i < 64; i++) {
    const x = schedule[i - 15]!;
    const y = schedule[i - 2]!;
    const s0 = ((x >>> 7) | (x << 25)) ^ ((x >>> 18) | (x << 14)) ^ (x >>> 3);
    const s1 = ((y >>> 17) | (y << 15)) ^ ((y >>> 19) | (y << 13)) ^ (y >>> 10);
    schedule[i] = (schedule[i - 16]! + s0 + schedule[i - 7]! + s1) | 0;
  }
  let a = state[0]!;
  let b = state[1]!;
  let c = state[2]!;
  let d = state[3]!;
  let e = state[4]!;
  let f = state[5]!;
  let g = state[6]!;
  let h = state[7]!;
  for (let i = 0; i < 64; i++) {
    const s1 = ((e >>> 6) | (e << 26)) ^ ((e >>> 11) | (e << 21)) ^ ((e >>> 25) | (e << 7));
    const t1 = (h + s1 + (g ^ (e & (f ^ g))) + ROUND_CONSTANTS[i]! + schedule[i]!) | 0;
    const s0 = ((a >>> 2) | (a << 30)) ^ ((a >>> 13) | (a << 19)) ^ ((a >>> 22) | (a << 10));
    const t2 = s0 + ((a & b) | (c & (a | b)));
    h = g;
    g = f;
    f = e;
    e = (d + t1) | 0;
    d = c;
    c = b;
    b = a;
    a = (t1 + t2) | 0;
  }
  state[0]! += a;
  state[1]! += b;
  state[2]! += c;
  state[3]! += d;
  state[4]! += e;
  state[5]! += f;
  state[6]! += g;
  state[7]! += h;
}
