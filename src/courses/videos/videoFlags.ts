import {
  androidBusinessEntryReleaseConfig,
  androidProductionBusinessEnabled,
} from '../../core/release/flags';

/** With this off, the library is only a list. */
export const androidCourseVideoBindingEnabled = androidBusinessEntryReleaseConfig.videoBinding;

export function resolveBatchVideoReleaseConfig(
  flags: { registration?: string; transfer?: string },
  productionBusinessEnabled: unknown,
) {
  const registration = productionBusinessEnabled === true && flags.registration === 'true';
  return { registration, transfer: registration && flags.transfer === 'true' };
}

export const androidBatchVideoReleaseConfig = {
  registration: androidProductionBusinessEnabled,
  transfer: androidProductionBusinessEnabled,
};

export const androidVideoBatchRegistrationEnabled = androidBatchVideoReleaseConfig.registration;
export const androidBatchVideoTransferEnabled = androidBatchVideoReleaseConfig.transfer;
