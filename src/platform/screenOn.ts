import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

import { deviceCrypto } from './deviceCrypto';

/** A screen that goes dark takes the app to the background, which ends most uploads, and some of them for good. */
export async function withScreenOn<T>(send: () => Promise<T>): Promise<T> {
  const tag = deviceCrypto.randomUuid();
  const keptOn = activateKeepAwakeAsync(tag).catch(() => {});
  try {
    return await send();
  } finally {
    void keptOn.then(() => deactivateKeepAwake(tag)).catch(() => {});
  }
}
