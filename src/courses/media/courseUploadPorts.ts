import { API_URL, apiRequest } from '../../core/api';
import { androidBusinessEntryReleaseConfig } from '../../core/release/flags';
import { deviceCrypto } from '../../platform/deviceCrypto';
import type { SecureStore } from '../../platform/ports';
import { secureStore } from '../../platform/secureStore';
import type { SignedObjectPut } from './signObjectPut';
import { courseTransferStopped, transferCourseFile } from './transferCourseFile';
import type { VodUploadCredentials } from './vodCredentials';
import { vodUploadAuthorization } from './vodUploadAuthorization';

/** With this on, the server can be asked for an asset's grant by the key of its request. */
export const androidCourseAssetRecoveryEnabled = androidBusinessEntryReleaseConfig.assets;

/** All that the upload clients need of the phone. */
export interface CourseUploadPorts {
  assetRecovery: { enabled: boolean; apiUrl: string };
  transferStopped: typeof courseTransferStopped;
  request: typeof apiRequest;
  store: SecureStore;
  transfer: typeof transferCourseFile;
  prepareVod(credentials: VodUploadCredentials, mimeType: string): Promise<SignedObjectPut>;
  isCurrent(): boolean;
  uuid(): string;
}

export function createExpoCourseUploadPorts(isCurrent: () => boolean): CourseUploadPorts {
  return {
    assetRecovery: { enabled: androidCourseAssetRecoveryEnabled, apiUrl: API_URL },
    transferStopped: courseTransferStopped,
    request: apiRequest,
    store: secureStore,
    transfer: transferCourseFile,
    prepareVod: (credentials, mimeType) =>
      vodUploadAuthorization(credentials, mimeType, (bytes) => deviceCrypto.digest('SHA-1', bytes)),
    isCurrent,
    uuid: () => deviceCrypto.randomUuid(),
  };
}
