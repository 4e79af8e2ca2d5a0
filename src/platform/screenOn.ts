import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

import { deviceCrypto } from './deviceCrypto';

/**
 * For what takes long with a large file. A screen that goes dark takes the app to the background, which ends most
 * uploads, and some of them for good.
 */
export async function withScreenOn<T>(work: () => Promise<T>): Promise<T> {
  const tag = deviceCrypto.randomUuid();
  const keptOn = activateKeepAwakeAsync(tag).catch(() => {});
  try {
    return await work();
  } finally {
    void keptOn.then(() => deactivateKeepAwake(tag)).catch(() => {});
  }
}
