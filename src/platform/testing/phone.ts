import { accessibility } from '../accessibility';
import { appLifecycle } from '../appLifecycle';
import { backButton } from '../backButton';
import { clipboard } from '../clipboard';
import { colourScheme } from '../colourScheme';
import { deviceCrypto } from '../deviceCrypto';
import { documentPicker } from '../documentPicker';
import { files } from '../files';
import { http } from '../http';
import { imagePicker } from '../imagePicker';
import { links } from '../links';
import { nativeModules } from '../nativeModules';
import { push } from '../push';
import { secureStore } from '../secureStore';
import { shareSheet } from '../shareSheet';
import { uploads } from '../uploads';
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
  files,
  uploads,
  documentPicker,
  imagePicker,
  shareSheet,
  clipboard,
  memo: {},
};
