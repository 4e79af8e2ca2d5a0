import { vi } from 'vitest';

import { uuid } from '../../core/ids';
import { installNativeModule } from '../../platform/nativeModules.web';

/** Gives the phone a poster module that does all it's asked. `fault` is put into each poster that it draws. */
export function installPosterModule(fault: object = {}) {
  const answers = (status: string) => vi.fn(async () => ({ status }));
  const module = {
    available: vi.fn(() => true),
    render: vi.fn(async (link: string) => ({
      id: uuid(),
      uri: 'data:image/png;base64,AAAA',
      canonicalURL: link,
      decodedURL: link,
      width: 1080,
      height: 1440,
      ...fault,
    })),
    save: answers('saved'),
    share: answers('shared'),
    release: vi.fn(),
    prepareCopy: vi.fn(async (canonicalURL: string, referralCode: string) => ({
      id: uuid(),
      canonicalURL,
      referralCode,
    })),
    copyValue: answers('copied'),
    releaseCopy: vi.fn(),
  };
  installNativeModule('ZTVReferralPoster', module);
  return module;
}
