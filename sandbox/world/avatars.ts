import { addToWorld } from '../world';
import type { Verdict } from './later';

export interface AvatarUpload {
  accountId: string;
  objectKey: string;
  scan: Verdict | 'running' | null;
}

export interface Avatars {
  /** By the reference that the member was given. */
  uploads: Map<string, AvatarUpload>;
  /** A scan then waits for the decision 'avatar scan'. Otherwise it passes at once. */
  scansSlowly: boolean;
}

declare module '../world' {
  interface World {
    avatars: Avatars;
  }
}

addToWorld('avatars', () => ({ uploads: new Map(), scansSlowly: false }));
