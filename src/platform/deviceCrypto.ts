import { type CryptoDigestAlgorithm, digest, getRandomValues, randomUUID } from 'expo-crypto';

import type { DeviceCrypto } from './ports';

export const deviceCrypto: DeviceCrypto = {
  digest: async (algorithm, data) =>
    new Uint8Array(await digest(algorithm as CryptoDigestAlgorithm, data as Uint8Array<ArrayBuffer>)),
  randomUuid: () => randomUUID(),
  randomBytes: (count) => getRandomValues(new Uint8Array(count)),
};
