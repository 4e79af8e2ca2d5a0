import { createHash, randomFillSync, randomUUID } from 'node:crypto';

import type { Device } from '../device';
import { EventEmitter, expoModule, SharedObject } from './expoClasses';
import { fetchModules } from './fetch';
import { notificationModules } from './notifications';
import { storageModules } from './storage';

/**
 * Expo's native modules, under the names that their packages ask for. When the check says "Cannot find native
 * module", add that name here with the functions that the app calls: `expoModule({ getAsync: later(…) })`.
 */
function expoModules(device: Device) {
  return {
    ...fetchModules(device),
    ...notificationModules(device),
    ...storageModules(device),
    ExpoApplication: expoModule({ applicationId: 'com.zentrova.community' }),
    ExpoAsset: expoModule(),
    ExpoCrypto: expoModule({
      randomUUID: () => randomUUID(),
      getRandomValues: (into: Uint8Array) => randomFillSync(into),
      digest: (algorithm: string, into: Uint8Array, data: Uint8Array) =>
        into.set(createHash(algorithm.replace('-', '')).update(data).digest()),
    }),
    ExpoCryptoAES: expoModule({ EncryptionKey: class {}, SealedData: class {} }),
    ExpoDevice: expoModule({ isDevice: true }),
    ExponentConstants: expoModule({ manifest: '{}', executionEnvironment: 'bare' }),
  };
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
