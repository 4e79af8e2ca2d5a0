import { shutFlag } from '../../core/release/shutFlag';
import { PRODUCTION_API_BASE } from '../../core/settings';

const mayPublish = shutFlag('mainCreationFlags.publish');
const mayRecover = shutFlag('mainCreationFlags.recovery');

/** Whether the iOS forms may create activities and courses, and look up a creation that was interrupted. */
export const mainCreationFlags = () => ({ publish: mayPublish(), recovery: mayRecover() });

/** What the flags would be by a build's settings. This build doesn't ask. */
export function mainCreationPolicy(platform: string, api: string, publish?: string, recovery?: string) {
  const isEligible = platform === 'ios' && api === PRODUCTION_API_BASE;
  return { publish: isEligible && publish === 'true', recovery: isEligible && recovery === 'true' };
}
