/*
 * Keeps the phones that accounts have registered for notifications, starting with one active and
 * one inactive phone of a single account. Registering either refreshes a known record in place or
 * adds a new one, and views are copies in which the token is masked.
 */
import { randomUUID } from 'node:crypto';

import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import { DAY_MS, timeText } from './time';

export interface PushDevice {
  id: string;
  userId: string;
  platform: string;
  provider: string;
  token: string;
  active: boolean;
  lastSeenAt: string;
}

/** The phones that get an account's notifications. */
function createPushDevices({ accounts, startedAt, timestamp }: World) {
  const ofChen = (platform: string, token: string, days: number, active: boolean): PushDevice => ({
    id: idOf(`${platform} phone of chen`),
    userId: accounts.chen.id,
    platform,
    provider: 'expo',
    token: `ExponentPushToken[${token}]`,
    active,
    lastSeenAt: timeText(startedAt - days * DAY_MS),
  });
  const all = [ofChen('ios', 'k3Vd9sLq27Xw', 2, true), ofChen('android', 'Tb58mPz1c4Ha', 140, false)];
  return {
    all,
    /** The same phone of the same account keeps its record. */
    register({
      userId,
      platform,
      provider,
      token,
    }: Omit<PushDevice, 'id' | 'active' | 'lastSeenAt'>): PushDevice {
      // Both must match: the same token under another account gets a record of its own.
      const known = all.find((device) => device.userId === userId && device.token === token);
      // Applies to known and new phones alike, so registering again reactivates a phone that was
      // signed off.
      const seen = { platform, provider, active: true, lastSeenAt: timestamp() };
      if (known) return Object.assign(known, seen);
      const device = { id: randomUUID(), userId, token, ...seen };
      all.push(device);
      return device;
    },
    /** Those that were signed off stay in the list. */
    of: (userId: string) => all.filter((device) => device.userId === userId),
  };
}

/**
 * `ExponentPushToken[k3Vd9sLq27Xw]` becomes `Exponent****27Xw]`. Taking `token` out first keeps
 * the full one from being spread into the view.
 */
export const pushDeviceView = ({ token, ...device }: PushDevice) => ({
  ...device,
  tokenMasked: `${token.slice(0, 8)}****${token.slice(-5)}`,
});

declare module '../world' {
  interface World {
    pushDevices: ReturnType<typeof createPushDevices>;
  }
}

addToWorld('pushDevices', createPushDevices);
