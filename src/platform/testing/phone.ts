import { accessibility } from '../accessibility';
import { appLifecycle } from '../appLifecycle';
import { backButton } from '../backButton';
import { colourScheme } from '../colourScheme';
import { deviceCrypto } from '../deviceCrypto';
import { http } from '../http';
import { links } from '../links';
import { nativeModules } from '../nativeModules';
import { push } from '../push';
import { secureStore } from '../secureStore';
import type { Phone } from './portContracts';

/** The services of wherever this runs: in Node, or in a browser. */
export const phone: Phone = {
  secureStore,
  http,
  deviceCrypto,
  appLifecycle,
  backButton,
  links,
  accessibility,
  colourScheme,
  nativeModules,
  push,
  memo: {},
};
