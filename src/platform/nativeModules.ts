/*
 * Finds the phone's native modules by name and passes on their events, whose names share one
 * emitter across modules.
 */
import { DeviceEventEmitter, NativeModules as reactNativeModules } from 'react-native';

import type { NativeModules } from './ports';

export const nativeModules: NativeModules = {
  find: (name) => reactNativeModules[name] ?? null,
  onEvent(name, listener) {
    const subscription = DeviceEventEmitter.addListener(name, listener);
    return () => subscription.remove();
  },
};
