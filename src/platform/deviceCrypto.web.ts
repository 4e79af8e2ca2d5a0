import type { DeviceCrypto } from './ports';

export const deviceCrypto: DeviceCrypto = {
  digest: async (algorithm, data) =>
    new Uint8Array(await crypto.subtle.digest(algorithm, data as Uint8Array<ArrayBuffer>)),
  randomUuid: () => crypto.randomUUID(),
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
};
