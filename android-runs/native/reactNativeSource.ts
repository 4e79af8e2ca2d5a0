import { readFileSync } from 'node:fs';
import path from 'node:path';

/** A file of React Native's native side, so that what Android knows is read there and follows each upgrade. */
export const reactNativeSource = (file: string) =>
  readFileSync(path.join(import.meta.dirname, '../../node_modules/react-native', file), 'utf8');
