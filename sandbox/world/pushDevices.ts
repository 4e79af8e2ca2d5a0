import { randomUUID } from 'node:crypto';

import { addToWorld } from '../world';

export interface PushDevice {
  id: string;
  userId: string;
  platform: string;
  provider: string;
  token: string;
  active: boolean;
}

/** The phones that get an account's notifications. */
function createPushDevices() {
  const all: PushDevice[] = [];
  return {
    all,
    /** The same phone of the same account keeps its record. */
    register({ userId, platform, provider, token }: Omit<PushDevice, 'id' | 'active'>): PushDevice {
      const known = all.find((device) => device.userId === userId && device.token === token);
      if (known) return Object.assign(known, { platform, provider, active: true });
      const device = { id: randomUUID(), userId, platform, provider, token, active: true };
      all.push(device);
      return device;
    },
    of: (userId: string) => all.filter((device) => device.userId === userId && device.active),
  };
}

declare module '../world' {
  interface World {
    pushDevices: ReturnType<typeof createPushDevices>;
  }
}

addToWorld('pushDevices', createPushDevices);
