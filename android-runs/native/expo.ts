import { createHash, randomFillSync, randomUUID } from 'node:crypto';

import type { Device } from '../device';
import { EventEmitter, expoModule, SharedObject } from './expoClasses';
import { fetchModules } from './fetch';
import { fileModules } from './files';
import { notificationModules } from './notifications';
import { videoModules } from './video';

/**
 * Expo's native modules, under the names that their packages ask for. When the check says "Cannot find native
 * module", add that name here with the functions that the app calls: `expoModule({ getAsync: later(…) })`.
 */
function expoModules(device: Device) {
  const { asked, later } = device;
  return {
    ...fetchModules(device),
    ...fileModules(device),
    ...notificationModules(device),
    ...videoModules(device),
    ExpoApplication: expoModule({ applicationId: 'com.zentrova.community' }),
    ExpoClipboard: expoModule({
      setStringAsync: later((text: string) => {
        asked.push(`copy ${text}`);
        return true;
      }),
    }),
    ExpoCrypto: expoModule({
      randomUUID: () => randomUUID(),
      getRandomValues: (into: Uint8Array) => randomFillSync(into),
      digest: (algorithm: string, into: Uint8Array, data: Uint8Array) =>
        into.set(createHash(algorithm.replace('-', '')).update(data).digest()),
    }),
    ExpoCryptoAES: expoModule({ EncryptionKey: class {}, SealedData: class {} }),
    ExpoDevice: expoModule({ isDevice: true }),
    ExpoScreenCapture: expoModule({
      preventScreenCapture: later(() => void asked.push('prevent capture')),
      allowScreenCapture: later(() => void asked.push('allow capture')),
    }),
    ExpoSecureStore: secureStoreModule(device),
    ExponentConstants: expoModule({ manifest: '{}', executionEnvironment: 'bare' }),
  };
}

/** Android's preferences: what finds no room stays in memory, and is stored with the next change that does. */
function secureStoreModule({ disk, later }: Device) {
  const memory = new Map(disk.vault);
  let isStored = true;
  function store(): boolean {
    if (!isStored && disk.free !== 0) {
      disk.vault.clear();
      for (const [key, value] of memory) disk.vault.set(key, value);
      isStored = true;
    }
    return isStored;
  }
  return expoModule({
    getValueWithKeyAsync: later((key: string) => memory.get(key) ?? null),
    setValueWithKeyAsync: later((value: string, key: string) => {
      memory.set(key, value);
      isStored = false;
      // The package doesn't look at the answer, so a write never fails.
      store();
    }),
    deleteValueWithKeyAsync: later((key: string) => {
      if (memory.delete(key)) isStored = false;
      if (!store()) throw new Error('Could not delete the item from SecureStore');
    }),
  });
}

/** The props of Expo's native views that the check has a use for. */
const viewProps = { colors: true, locations: true, startPoint: true, endPoint: true };

/** The global `expo`, through which all of Expo's packages reach their native side. */
export function createExpo(device: Device) {
  const modules = expoModules(device);
  // By this mark Expo knows that a module sends its events itself.
  for (const [name, module] of Object.entries(modules)) Object.assign(module, { __expo_module_name__: name });
  return {
    modules,
    EventEmitter,
    SharedObject,
    SharedRef: class extends SharedObject {},
    NativeModule: class extends EventEmitter {},
    uuidv4: () => randomUUID(),
    getViewConfig: () => ({ validAttributes: viewProps, directEventTypes: {} }),
  };
}
